/*
 * Fills the lists in the game's window prefabs with named rows, changes them while the pointer is
 * on a row, and checks that the player still gets the row they aimed at. The test goes through the
 * prefabs, and FindClickError tries the changes on one list at a time. FillList records which name
 * each row shows, and FindRowName reads it back to tell what is under the pointer or was clicked.
 * ClickReporter collects the clicks.
 */
namespace Client.Tests;

public sealed class ListTests
{
    private static readonly string[] OriginalNames = ["甲", "乙", "丙", "丁"];

    /// <summary>The names to which the test changes the list. The last set equals the old names.</summary>
    private static readonly string[][] ChangedNames = [["乙", "丙", "丁"], ["新", "丁", "乙", "丙"], ["丁", "丙", "乙", "新"], ["甲", "乙", "丙", "丁"]];

    /// <summary>
    /// Holds the name that each row shows now. A row that is reused for another name overwrites its
    /// entry.
    /// </summary>
    private readonly Dictionary<SceneObject, string> rowNames = [];
    private readonly List<string?> clickedNames = [];

    [Fact]
    public void Click_selects_the_intended_row_when_the_list_changes()
    {
        using var stage = new Stage();
        var wrong = new List<string>();
        var tried = new List<string>();
        foreach (var path in new FolderSource(Stage.ContentFolder).Paths.Where(path => path.EndsWith(".prefab", StringComparison.Ordinal)))
        {
            if (stage.World.Assets.Find<Template>(path)?.Original is not { } original || !HasList(original)) continue;
            // Disable the window's own components, because the test fills the lists itself.
            foreach (var component in original.GetAllBelow<Component>(inactiveToo: true))
                if (component.GetType().Assembly != typeof(World).Assembly) component.Enabled = false;
            var window = original.CopyTo(UIRoot.Instance.m_Pop);
            foreach (var list in window.GetAllBelow<Component>(inactiveToo: true).Where(IsList))
            {
                // Activates the list and everything above it up to the window, because a list on a
                // hidden page has no rows to click.
                for (var at = list.Object; at != window.Parent; at = at.Parent!) at.IsActive = true;
                if (FindClickError(stage, list) is not { } fault) continue;
                tried.Add(path);
                if (fault.Length > 0) wrong.Add($"{path}, {list.Object.Name}: {fault}");
            }
            // The window must go at once, because the search for buttons covers the whole world
            // and would find its rows in the next round.
            window.DestroyNow();
        }
        Assert.True(wrong.Count == 0, string.Join("\n", wrong));
        // Lists without a clickable row are skipped, so these three make sure that the test
        // doesn't pass by skipping everything.
        Assert.Contains(UIDef.StagePeoplePrefab, tried);
        Assert.Contains(UIDef.UICommonTeamInvitee, tried);
        Assert.Contains(UIDef.UISocialize, tried);
    }

    private sealed class ClickReporter : Component, IPointerClick
    {
        public Action<SceneObject> Clicked { get; set; } = _ => { };

        void IPointerClick.OnPointerClick(PointerEvent pointer) => Clicked(Object);
    }

    private static bool HasList(SceneObject template) => template.GetAllBelow<Component>(inactiveToo: true).Exists(IsList);

    private static bool IsList(Component component) => component is RowList or LongList;

    /// <summary>
    /// Changes the list while the pointer is on a row. Returns what went wrong, or an empty string. Returns null if no row can be clicked.
    /// </summary>
    private string? FindClickError(Stage stage, Component list)
    {
        // Tries each change twice, once with the pointer only resting on the row and once with the
        // button held down. If 丁 is the chosen row, it moves from the fourth place to the third,
        // second and first, and finally stays.
        foreach (var (later, isPressed) in ChangedNames.SelectMany(later => new[] { (later, false), (later, true) }))
        {
            clickedNames.Clear();
            var input = stage.World.Input.Frame;
            input.PointerPosition = default;
            FillList(list, OriginalNames, isNewList: true);
            stage.Run(0.1);
            // Choose the lowest row, because it moves most when the rows above it change.
            var buttons = ButtonSearch.FindAll(stage.World)
                .Where(thing => FindRowName(thing) is not null && ButtonSearch.GetPressObstacle(thing) is null);
            // MaxBy returns null when there are no candidates, which means that this list has no
            // row to click.
            if (buttons.MaxBy(thing => Array.IndexOf(OriginalNames, FindRowName(thing))) is not { } button) return null;
            var position = ButtonSearch.Middle(button);
            input.PointerPosition = position;
            stage.Run();
            var expected = FindRowName(button);
            input.IsLeftButtonDown = isPressed;
            stage.Run();
            FillList(list, later, isNewList: false);
            // Reporters are attached after the change, because it can create new rows. The name is
            // looked up at the moment of the click, so it is the one that the row shows then.
            foreach (var thing in list.Object.GetAllBelow<Component>().Where(thing => thing is IPointerClick).Select(thing => thing.Object)
                .Distinct())
                (thing.Get<ClickReporter>() ?? thing.Add<ClickReporter>()).Clicked = clicked => clickedNames.Add(FindRowName(clicked));
            stage.Run(0.1);
            // The row under the pointer must keep its name, or no row may be there if the name has
            // left the list. Long lists that keep their order are exempt.
            if (list is not LongList { KeepsOrder: true }
                && FindRowName(stage.World.Ui.FindObjectAt(position)) is var found && found != (later.Contains(expected) ? expected : null))
                return $"{expected} was under the pointer, and then {found}.";
            input.IsLeftButtonDown = false;
            stage.Run();
            // Only a pressed row that still exists may be clicked, and just once: "丁丁" would fail
            // as well as "丙".
            if (string.Concat(clickedNames) is var clicked && clicked != (isPressed && later.Contains(expected) ? expected : ""))
                return $"{expected} was pressed, and {clicked} clicked.";
            // With the pointer away, the rows must take up their new order.
            input.PointerPosition = default;
            stage.Run(0.1);
            var rows = list is RowList few ? few.Rows : ((LongList)list).Rows.Values;
            // Sorts the rows from top to bottom and then from left to right. Rounding the height
            // keeps the rows of one line together. A long list may have fewer rows than names, so
            // only that many names are compared.
            var order = rows.OrderByDescending(row => MathF.Round(row.Transform.Position.Y, 2)).ThenBy(row => row.Transform.Position.X)
                .Select(row => rowNames[row]).ToList();
            if (!order.SequenceEqual(later.Take(order.Count))) return $"It ends as {string.Concat(order)}.";
        }
        return "";
    }

    private string? FindRowName(SceneObject? partOfRow)
    {
        // Climbs from the hit object to its row, because the pointer often hits a text or picture
        // inside it. The result is null outside all rows.
        for (var at = partOfRow; at is not null; at = at.Parent)
            if (rowNames.TryGetValue(at, out var name)) return name;
        return null;
    }

    private void FillList(Component list, string[] names, bool isNewList)
    {
        if (isNewList) rowNames.Clear();
        if (list is LongList longList)
        {
            // The names serve as keys, so an update can recognize a row that has moved. Only an
            // update keeps the place, whereas a new list starts afresh.
            longList.Show(names.Length, (row, index) => rowNames[row] = names[index], keepsPlace: !isNewList, keyOf: index => names[index]);
            return;
        }
        if (isNewList) ((RowList)list).Clear();
        ((RowList)list).Show(names, (row, name) => rowNames[row] = name);
    }
}
