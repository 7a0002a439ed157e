using System.Numerics;

namespace Engine;

/// <summary>
/// A scrolling list of any length. Only the rows in view exist; each serves again for another entry when it has left, and for nobody else
/// before.
/// Rows hang from the content's top and may be as high as what they are filled with. Where entries have a key, none moves under a
/// pointer that may be about to press: one that goes leaves a gap, and a new one comes last, until the pointer has gone.
/// </summary>
public sealed class LongList : Component
{
    private readonly Dictionary<string, Stack<SceneObject>> resting = [];
    private readonly SortedDictionary<int, SceneObject> shown = [];

    /// <summary>Rows that wait for their place while all get theirs anew, by whom they show.</summary>
    private readonly Dictionary<object, SceneObject> moving = [];
    private readonly List<int> leaving = [];
    private readonly List<float> heights = [];

    /// <summary>Which entry stands in which place; -1 in a gap.</summary>
    private readonly List<int> entries = [];

    /// <summary>Who stands in which place: by their key, else by their number; none in a gap.</summary>
    private readonly List<object?> keys = [];
    private Action<SceneObject, int> fill = (_, _) => { };
    private Func<int, string>? choose;
    private Func<int, object?>? keyOf;
    private bool isSettled = true;
    private int count;
    private (float Scrolled, float Height) seen;

    public ScrollView View { get; set; } = null!;

    /// <summary>Holds what rows are copied from, one hidden child for each kind of row.</summary>
    public SceneObject Kinds { get; set; } = null!;

    public float Spacing { get; set; }

    /// <summary>What is told stays in its order, also while it is pointed at.</summary>
    public bool KeepsOrder { get; set; }

    public int Count => count;

    /// <summary>The rows in view, by their place.</summary>
    public IReadOnlyDictionary<int, SceneObject> Rows => shown;

    private float Height => View.Content.Parent?.Height ?? 0;

    /// <summary>Shows so many entries.</summary>
    /// <param name="fill">Gets a row and the number of the entry that it shall show.</param>
    /// <param name="choose">Names the kind of row for an entry; none when there is one kind.</param>
    /// <param name="keepsPlace">Stays where the list was scrolled to.</param>
    /// <param name="keyOf">Tells who is who, where entries may change their order or go.</param>
    public void Show(
        int count, Action<SceneObject, int> fill, Func<int, string>? choose = null, bool keepsPlace = false, Func<int,
        object?>? keyOf = null)
    {
        LiftAll();
        // Without keys, others may stand in the same places.
        if (keyOf is null) RestMoving();
        (this.count, this.fill, this.choose, this.keyOf) = (count, fill, choose, keyOf);
        if (!keepsPlace)
        {
            View.Scrolled = 0;
            entries.Clear();
        }
        Settle();
        Arrange();
    }

    /// <summary>Fills the rows in view anew.</summary>
    public void Refresh()
    {
        LiftAll();
        if (keyOf is not null) Settle();
        Arrange();
    }

    /// <summary>Brings an entry to the top of the view, or as near as the list's end lets it.</summary>
    /// <param name="below">How far below the top.</param>
    public void GoTo(int index, float below = 0)
    {
        // Rows may turn out higher than thought; the last look is at true heights.
        for (var looks = heights.Count; looks >= 0; looks--)
        {
            var (top, length) = (0f, Length());
            for (var i = 0; i < index; i++) top += heights[i] + Spacing;
            View.Scrolled = Math.Clamp(top - below, 0, MathF.Max(length - Height, 0));
            Arrange();
            if (Length() == length) return;
        }
    }

    protected override void OnAfterFrame()
    {
        if (!isSettled && !View.IsUnderPointer) Refresh();
        else if (heights.Count > 0 && seen != (View.Scrolled, Height)) Arrange();
    }

    /// <summary>Gives each entry its place.</summary>
    private void Settle()
    {
        var now = Enumerable.Range(0, count).ToList();
        isSettled = true;
        if (keyOf is not null && !KeepsOrder && entries.Count > 0 && View.IsUnderPointer)
        {
            var order = keys.ConvertAll(key => key is null ? -1 : now.FindIndex(entry => key.Equals(keyOf(entry))));
            order.AddRange(now.Except(order));
            isSettled = order.SequenceEqual(now);
            now = order;
        }
        entries.Clear();
        entries.AddRange(now);
        keys.Clear();
        keys.AddRange(now.Select(entry => entry < 0 ? null : keyOf?.Invoke(entry) ?? entry));
        heights.Clear();
        heights.AddRange(now.Select(entry => KindOf(Math.Max(entry, 0)).Get<UIRect>()!.Size.Y));
    }

    private SceneObject KindOf(int entry) => choose is null ? Kinds.Children[0] : Kinds.Find(choose(entry))!;

    private float Length()
    {
        var length = -Spacing;
        foreach (var height in heights) length += height + Spacing;
        return MathF.Max(length, 0);
    }

    private void LiftAll()
    {
        foreach (var (place, row) in shown)
            if (keys[place] is not { } owner || !moving.TryAdd(owner, row)) Rest(row);
        shown.Clear();
    }

    private void RestMoving()
    {
        foreach (var row in moving.Values) Rest(row);
        moving.Clear();
    }

    private void Rest(SceneObject row)
    {
        row.IsActive = false;
        World.Input.Forget(row);
        if (!resting.TryGetValue(row.Name, out var others)) resting[row.Name] = others = [];
        others.Push(row);
    }

    private void Arrange()
    {
        var (top, height) = (View.Scrolled, Height);
        foreach (var index in shown.Keys) leaving.Add(index);
        var read = FirstStillSeen(top, top + height);
        var place = 0f;
        for (var i = 0; i < heights.Count && place <= top + height; i++)
        {
            if (place + heights[i] >= top && entries[i] >= 0)
            {
                var isNew = !shown.TryGetValue(i, out var row);
                if (isNew) shown[i] = row = Take(i);
                leaving.Remove(i);
                var rect = row!.Get<UIRect>()!;
                rect.Offset = new Vector2(0, -place);
                if (isNew)
                {
                    rect.LayoutNow();
                    var more = rect.Height - heights[i];
                    heights[i] = rect.Height;
                    // What is being read stays where it is when a row above it grows.
                    if ((place < top || i < read) && more != 0) View.Scrolled = top += more;
                }
            }
            place += heights[i] + Spacing;
        }
        foreach (var index in leaving)
            if (shown.Remove(index, out var row)) Rest(row);
        leaving.Clear();
        RestMoving();
        View.Content.Size = View.Content.Size with { Y = Length() };
        View.Content.LayoutNow();
        seen = (View.Scrolled, height);
    }

    /// <summary>The first of the shown entries that stays in view; -1 when none does.</summary>
    private int FirstStillSeen(float top, float bottom)
    {
        foreach (var (index, row) in shown)
            if (-row.Get<UIRect>()!.Offset.Y is var place && place + heights[index] >= top && place <= bottom) return index;
        return -1;
    }

    private SceneObject Take(int place)
    {
        var entry = entries[place];
        var kind = KindOf(entry);
        if (moving.Remove(keys[place]!, out var row) && row.Name != kind.Name)
        {
            Rest(row);
            row = null;
        }
        row ??= resting.TryGetValue(kind.Name, out var others) && others.Count > 0 ? others.Pop() : kind.CopyTo(View.Content.Object);
        row.IsActive = true;
        fill(row, entry);
        return row;
    }
}
