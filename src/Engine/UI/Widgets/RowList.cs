namespace Engine;

/// <summary>
/// The rows of a scrolling list, made from a hidden first one and filled by whoever owns the list. Under a pointer that may be about to
/// press, rows stay where they are: one that goes leaves a gap, and a new one comes last. All is put in order when the pointer has gone.
/// </summary>
public sealed class RowList : Component
{
    /// <summary>The rows as they stand; a gap belongs to nobody.</summary>
    private readonly List<(object? Key, SceneObject Row)> places = [];

    /// <summary>The same rows as they should stand.</summary>
    private readonly List<SceneObject> rows = [];
    private bool isSettled = true;
    private bool? isPressed;

    /// <summary>What every row is copied from.</summary>
    public SceneObject Template { get; set; } = null!;

    public ScrollView View { get; set; } = null!;

    public IReadOnlyList<SceneObject> Rows => rows;

    /// <summary>For how many rows it needs room: gaps count until they close.</summary>
    public int Places => places.Count;

    private bool IsHeld => View.IsUnderPointer && (isPressed ??= ButtonSearch.TakesPresses(Template));

    /// <summary>Shows a row for each entry. Who was there before keeps their row, and what the player is doing in it.</summary>
    /// <param name="key">Tells who is who, where the entry itself changes.</param>
    public void Show<T>(IEnumerable<T> entries, Action<SceneObject, T> fill, Func<T, object>? key = null) where T : notnull
    {
        Template.IsActive = false;
        var wanted = entries.Select(entry => (Key: key?.Invoke(entry) ?? entry, Entry: entry)).ToList();
        var left = places.FindAll(place => place.Key is not null);
        rows.Clear();
        foreach (var (who, _) in wanted)
        {
            var known = left.FindIndex(place => who.Equals(place.Key));
            if (known >= 0)
            {
                rows.Add(left[known].Row);
                left.RemoveAt(known);
                continue;
            }
            var row = Template.CopyTo(View.Content.Object);
            row.IsActive = true;
            rows.Add(row);
            places.Add((who, row));
        }
        foreach (var (_, row) in left) Remove(row);
        Settle();
        for (var i = 0; i < rows.Count; i++) fill(rows[i], wanted[i].Entry);
    }

    /// <summary>The player has asked for others: none of these has to stay.</summary>
    public void Clear()
    {
        foreach (var (_, row) in places) row.Destroy();
        places.Clear();
        rows.Clear();
    }

    /// <summary>Brings the last row into view.</summary>
    public void GoToEnd()
    {
        View.Content.LayoutNow();
        View.Scrolled = View.Most;
    }

    public void GoToStart() => View.Scrolled = 0;

    protected override void OnFrame()
    {
        if (!isSettled) Settle();
    }

    private void Remove(SceneObject row)
    {
        var place = places.FindIndex(other => other.Row == row);
        places.RemoveAt(place);
        if (IsHeld)
        {
            var gap = new SceneObject("gap");
            gap.SetParent(row.Parent);
            gap.Add<UIRect>().Size = row.Get<UIRect>()!.Actual;
            gap.ChildIndex = row.ChildIndex;
            places.Insert(place, (null, gap));
        }
        row.Destroy();
    }

    private void Settle()
    {
        isSettled = rows.Count == places.Count && rows.SequenceEqual(places.Select(place => place.Row));
        if (isSettled || IsHeld) return;
        foreach (var (key, row) in places)
            if (key is null) row.Destroy();
        places.RemoveAll(place => place.Key is null);
        places.Sort((one, other) => rows.IndexOf(one.Row).CompareTo(rows.IndexOf(other.Row)));
        foreach (var row in rows) row.ChildIndex = int.MaxValue;
        isSettled = true;
    }
}
