namespace Client.Tests;

/// <summary>Tests that a click selects the row that the player aimed at, even if the list changes at that moment.</summary>
public sealed class ListTests
{
    private static readonly string[] Before = ["甲", "乙", "丙", "丁"];

    /// <summary>The names in the list after each possible change. Some names leave, others join, or the order changes.</summary>
    private static readonly string[][] Later = [["乙", "丙", "丁"], ["新", "丁", "乙", "丙"], ["丁", "丙", "乙", "新"], ["甲", "乙", "丙", "丁"]];

    private readonly Dictionary<SceneObject, string> shown = [];
    private readonly List<string?> got = [];

    [Fact]
    public void In_each_list_of_the_game_one_gets_whom_one_presses()
    {
        using var stage = new Stage();
        var wrong = new List<string>();
        var tried = new List<string>();
        foreach (var path in new FolderSource(Stage.ContentFolder).Paths.Where(path => path.EndsWith(".prefab", StringComparison.Ordinal)))
        {
            if (stage.World.Assets.Find<Template>(path)?.Original is not { } original || !HasList(original)) continue;
            // Switch off the window's own components, because the test itself fills the lists.
            foreach (var component in original.GetAllBelow<Component>(inactiveToo: true))
                if (component.GetType().Assembly != typeof(World).Assembly) component.Enabled = false;
            var window = original.CopyTo(UIRoot.Instance.m_Pop);
            foreach (var list in window.GetAllBelow<Component>(inactiveToo: true).Where(IsList))
            {
                for (var at = list.Object; at != window.Parent; at = at.Parent!) at.IsActive = true;
                if (Try(stage, list) is not { } fault) continue;
                tried.Add(path);
                if (fault.Length > 0) wrong.Add($"{path}, {list.Object.Name}: {fault}");
            }
            window.DestroyNow();
        }
        Assert.True(wrong.Count == 0, string.Join("\n", wrong));
        Assert.Contains(UIDef.StagePeoplePrefab, tried);
        Assert.Contains(UIDef.UICommonTeamInvitee, tried);
        Assert.Contains(UIDef.UISocialize, tried);
    }

    /// <summary>Reports clicks on a row of the list.</summary>
    private sealed class Ear : Component, IPointerClick
    {
        public Action<SceneObject> Heard { get; set; } = _ => { };

        void IPointerClick.OnPointerClick(PointerEvent pointer) => Heard(Object);
    }

    private static bool HasList(SceneObject template) => template.GetAllBelow<Component>(inactiveToo: true).Exists(IsList);

    private static bool IsList(Component component) => component is RowList or LongList;

    /// <summary>Points at a row or presses it, changes the list, and releases the mouse button.</summary>
    /// <returns>What went wrong, an empty text if all went well, or null if the list has nothing to click.</returns>
    private string? Try(Stage stage, Component list)
    {
        foreach (var (later, isPressed) in Later.SelectMany(later => new[] { (later, false), (later, true) }))
        {
            got.Clear();
            var input = stage.World.Input.Frame;
            input.Pointer = default;
            Show(list, Before, isOther: true);
            stage.Run(0.1);
            // Choose the lowest row, because it moves most when the rows above it change.
            var buttons = ButtonSearch.All(stage.World).Where(thing => FindOwner(thing) is not null && ButtonSearch.WhyNot(thing) is null);
            if (buttons.MaxBy(thing => Array.IndexOf(Before, FindOwner(thing))) is not { } button) return null;
            var there = ButtonSearch.Middle(button);
            input.Pointer = there;
            stage.Run();
            var meant = FindOwner(button);
            input.LeftButton = isPressed;
            stage.Run();
            Show(list, later, isOther: false);
            foreach (var thing in list.Object.GetAllBelow<Component>().Where(thing => thing is IPointerClick).Select(thing => thing.Object)
                .Distinct())
                (thing.Get<Ear>() ?? thing.Add<Ear>()).Heard = clicked => got.Add(FindOwner(clicked));
            stage.Run(0.1);
            if (list is not LongList { KeepsOrder: true }
                && FindOwner(stage.World.Ui.Find(there)) is var met && met != (later.Contains(meant) ? meant : null))
                return $"{meant} was under the pointer, and then {met}.";
            input.LeftButton = false;
            stage.Run();
            if (string.Concat(got) is var clicked && clicked != (isPressed && later.Contains(meant) ? meant : ""))
                return $"{meant} was pressed, and {clicked} clicked.";
            input.Pointer = default;
            stage.Run(0.1);
            var rows = list is RowList few ? few.Rows : ((LongList)list).Rows.Values;
            var order = rows.OrderByDescending(row => MathF.Round(row.Transform.Position.Y, 2)).ThenBy(row => row.Transform.Position.X)
                .Select(row => shown[row]).ToList();
            if (!order.SequenceEqual(later.Take(order.Count))) return $"It ends as {string.Concat(order)}.";
        }
        return "";
    }

    private string? FindOwner(SceneObject? thing)
    {
        for (var at = thing; at is not null; at = at.Parent)
            if (shown.TryGetValue(at, out var who)) return who;
        return null;
    }

    private void Show(Component list, string[] people, bool isOther)
    {
        if (isOther) shown.Clear();
        if (list is LongList all)
        {
            all.Show(people.Length, (row, index) => shown[row] = people[index], keepsPlace: !isOther, keyOf: index => people[index]);
            return;
        }
        if (isOther) ((RowList)list).Clear();
        ((RowList)list).Show(people, (row, who) => shown[row] = who);
    }
}
