using System.Numerics;

namespace Engine;

/// <summary>
/// A scrolling list that creates only the visible rows, and reuses them for other entries. No row moves while the player is pointing at the
/// list.
/// </summary>
public sealed class LongList : Component
{
    private readonly Dictionary<string, Stack<SceneObject>> unusedRows = [];
    private readonly SortedDictionary<int, SceneObject> shown = [];

    /// <summary>Rows that were visible before an update, with the keys of their entries. Each row is reused for the same entry.</summary>
    private readonly Dictionary<object, SceneObject> moving = [];
    private readonly List<int> leaving = [];
    private readonly List<float> heights = [];

    /// <summary>The index of the entry in each row of the list, or -1 for a gap that a removed entry has left.</summary>
    private readonly List<int> entries = [];

    /// <summary>The key of the entry in each row of the list, or null for a gap. Without keys, it is the entry's index.</summary>
    private readonly List<object?> keys = [];
    private Action<SceneObject, int> fill = (_, _) => { };
    private Func<int, string>? choose;
    private Func<int, object?>? keyOf;
    private bool isInOrder = true;
    private int count;
    private (float Scrolled, float Height) seen;

    public ScrollView View { get; set; } = null!;

    /// <summary>The parent of the hidden templates, one for each kind of row.</summary>
    public SceneObject Kinds { get; set; } = null!;

    public float Spacing { get; set; }

    /// <summary>Whether the entries always keep the given order, even while the player is pointing at the list.</summary>
    public bool KeepsOrder { get; set; }

    public int Count => count;

    /// <summary>The visible rows, with their positions in the list.</summary>
    public IReadOnlyDictionary<int, SceneObject> Rows => shown;

    private float Height => View.Content.Parent?.Height ?? 0;

    /// <summary>Shows a new list of entries.</summary>
    /// <param name="fill">Shows an entry in a row. It gets the row and the entry's index.</param>
    /// <param name="chooseTemplate">Returns the name of the template for an entry's row. Null if there is only one template.</param>
    /// <param name="keepsPlace">Whether the list keeps its scroll position.</param>
    /// <param name="keyOf">Returns a key that identifies an entry, even after the list has changed.</param>
    public void Show(
        int count, Action<SceneObject, int> fill, Func<int, string>? chooseTemplate = null, bool keepsPlace = false, Func<int,
        object?>? keyOf = null)
    {
        CollectVisibleRows();
        // Without keys, an index may now stand for another entry. Release all rows, which also cancels presses on them.
        if (keyOf is null) ReleaseCollectedRows();
        (this.count, this.fill, this.choose, this.keyOf) = (count, fill, chooseTemplate, keyOf);
        if (!keepsPlace)
        {
            View.Scrolled = 0;
            entries.Clear();
        }
        AssignEntriesToPlaces();
        ArrangeRows();
    }

    /// <summary>Fills all visible rows again.</summary>
    public void RefillVisibleRows()
    {
        CollectVisibleRows();
        if (keyOf is not null) AssignEntriesToPlaces();
        ArrangeRows();
    }

    /// <summary>Scrolls an entry to the top of the view, or as close to it as possible.</summary>
    /// <param name="distanceFromTop">Free space above the entry, in surface units.</param>
    public void ScrollTo(int index, float distanceFromTop = 0)
    {
        // The exact height of a row is only known once it has been visible. Repeat this until the heights no longer change.
        for (var attemptsLeft = heights.Count; attemptsLeft >= 0; attemptsLeft--)
        {
            var (top, length) = (0f, GetContentHeight());
            for (var i = 0; i < index; i++) top += heights[i] + Spacing;
            View.Scrolled = Math.Clamp(top - distanceFromTop, 0, MathF.Max(length - Height, 0));
            ArrangeRows();
            if (GetContentHeight() == length) return;
        }
    }

    protected override void OnAfterFrame()
    {
        if (!isInOrder && !View.IsUnderPointer) RefillVisibleRows();
        else if (heights.Count > 0 && seen != (View.Scrolled, Height)) ArrangeRows();
    }

    /// <summary>Decides which entry is shown at each place in the list.</summary>
    private void AssignEntriesToPlaces()
    {
        var now = Enumerable.Range(0, count).ToList();
        isInOrder = true;
        if (keyOf is not null && !KeepsOrder && entries.Count > 0 && View.IsUnderPointer)
        {
            var order = keys.ConvertAll(key => key is null ? -1 : now.FindIndex(entry => key.Equals(keyOf(entry))));
            order.AddRange(now.Except(order));
            isInOrder = order.SequenceEqual(now);
            now = order;
        }
        entries.Clear();
        entries.AddRange(now);
        keys.Clear();
        keys.AddRange(now.Select(entry => entry < 0 ? null : keyOf?.Invoke(entry) ?? entry));
        heights.Clear();
        heights.AddRange(now.Select(entry => GetTemplate(Math.Max(entry, 0)).Get<UIRect>()!.Size.Y));
    }

    private SceneObject GetTemplate(int entryIndex) => choose is null ? Kinds.Children[0] : Kinds.Find(choose(entryIndex))!;

    private float GetContentHeight()
    {
        var length = -Spacing;
        foreach (var height in heights) length += height + Spacing;
        return MathF.Max(length, 0);
    }

    private void CollectVisibleRows()
    {
        foreach (var (place, row) in shown)
            if (keys[place] is not { } owner || !moving.TryAdd(owner, row)) Rest(row);
        shown.Clear();
    }

    private void ReleaseCollectedRows()
    {
        foreach (var row in moving.Values) Rest(row);
        moving.Clear();
    }

    private void Rest(SceneObject row)
    {
        row.IsActive = false;
        World.Input.CancelPressesOn(row);
        if (!unusedRows.TryGetValue(row.Name, out var others)) unusedRows[row.Name] = others = [];
        others.Push(row);
    }

    private void ArrangeRows()
    {
        var (top, height) = (View.Scrolled, Height);
        foreach (var index in shown.Keys) leaving.Add(index);
        var read = FindFirstVisibleRow(top, top + height);
        var place = 0f;
        for (var i = 0; i < heights.Count && place <= top + height; i++)
        {
            if (place + heights[i] >= top && entries[i] >= 0)
            {
                var isNew = !shown.TryGetValue(i, out var row);
                if (isNew) shown[i] = row = GetFilledRow(i);
                leaving.Remove(i);
                var rect = row!.Get<UIRect>()!;
                rect.Offset = new Vector2(0, -place);
                if (isNew)
                {
                    rect.UpdateLayoutNow();
                    var more = rect.Height - heights[i];
                    heights[i] = rect.Height;
                    // If a row above the visible ones turns out taller, scroll by the difference, so that the visible text stays in place.
                    if ((place < top || i < read) && more != 0) View.Scrolled = top += more;
                }
            }
            place += heights[i] + Spacing;
        }
        foreach (var index in leaving)
            if (shown.Remove(index, out var row)) Rest(row);
        leaving.Clear();
        ReleaseCollectedRows();
        View.Content.Size = View.Content.Size with { Y = GetContentHeight() };
        View.Content.UpdateLayoutNow();
        seen = (View.Scrolled, height);
    }

    /// <summary>Returns the index of the first row that is still visible after scrolling, or -1 if there is none.</summary>
    private int FindFirstVisibleRow(float top, float bottom)
    {
        foreach (var (index, row) in shown)
            if (-row.Get<UIRect>()!.Offset.Y is var place && place + heights[index] >= top && place <= bottom) return index;
        return -1;
    }

    private SceneObject GetFilledRow(int place)
    {
        var entry = entries[place];
        var kind = GetTemplate(entry);
        if (moving.Remove(keys[place]!, out var row) && row.Name != kind.Name)
        {
            Rest(row);
            row = null;
        }
        row ??= unusedRows.TryGetValue(kind.Name, out var others) && others.Count > 0 ? others.Pop() : kind.CopyTo(View.Content.Object);
        row.IsActive = true;
        fill(row, entry);
        return row;
    }
}
