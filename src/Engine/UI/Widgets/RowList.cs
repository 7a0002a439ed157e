namespace Engine;

/// <summary>
/// A scrolling list whose rows are copies of a hidden template. Rows that can be clicked don't move while the player is pointing at the
/// list.
/// </summary>
public sealed class RowList : Component
{
    /// <summary>
    /// The visible rows from top to bottom, with the keys of their entries. Gaps that removed rows have left have no key.
    /// </summary>
    private readonly List<(object? Key, SceneObject Row)> places = [];

    /// <summary>The rows without gaps, in the order of their entries.</summary>
    private readonly List<SceneObject> rows = [];
    private bool isInOrder = true;
    private bool? reactsToPresses;

    /// <summary>The hidden row from which all others are copied.</summary>
    public SceneObject Template { get; set; } = null!;

    public ScrollView View { get; set; } = null!;

    public IReadOnlyList<SceneObject> Rows => rows;

    /// <summary>The number of rows, including the gaps that removed rows have left.</summary>
    public int Places => places.Count;

    private bool MustKeepPlaces => View.IsUnderPointer && (reactsToPresses ??= ButtonSearch.ReactsToPresses(Template));

    /// <summary>
    /// Shows a row for each entry. Entries that are already in the list keep their rows, together with any text that the player has typed
    /// there.
    /// </summary>
    /// <param name="key">Returns a value that identifies an entry. Without it, the entries themselves are compared.</param>
    public void Show<T>(IEnumerable<T> entries, Action<SceneObject, T> fill, Func<T, object>? key = null) where T : notnull
    {
        Template.IsActive = false;
        var wanted = entries.Select(entry => (Key: key?.Invoke(entry) ?? entry, Entry: entry)).ToList();
        var left = places.FindAll(place => place.Key is not null);
        rows.Clear();
        foreach (var (entryKey, _) in wanted)
        {
            var known = left.FindIndex(place => entryKey.Equals(place.Key));
            if (known >= 0)
            {
                rows.Add(left[known].Row);
                left.RemoveAt(known);
                continue;
            }
            var row = Template.CopyTo(View.Content.Object);
            row.IsActive = true;
            rows.Add(row);
            places.Add((entryKey, row));
        }
        foreach (var (_, row) in left) RemoveRow(row);
        RestoreRowOrder();
        for (var i = 0; i < rows.Count; i++) fill(rows[i], wanted[i].Entry);
    }

    /// <summary>Removes all rows immediately, without leaving gaps.</summary>
    public void Clear()
    {
        foreach (var (_, row) in places) row.Destroy();
        places.Clear();
        rows.Clear();
    }

    public void ScrollToEnd()
    {
        View.Content.UpdateLayoutNow();
        View.Scrolled = View.Most;
    }

    public void ScrollToStart() => View.Scrolled = 0;

    protected override void OnFrame()
    {
        if (!isInOrder) RestoreRowOrder();
    }

    private void RemoveRow(SceneObject row)
    {
        var place = places.FindIndex(other => other.Row == row);
        places.RemoveAt(place);
        if (MustKeepPlaces)
        {
            var gap = new SceneObject("gap");
            gap.SetParent(row.Parent);
            gap.Add<UIRect>().Size = row.Get<UIRect>()!.Actual;
            gap.ChildIndex = row.ChildIndex;
            places.Insert(place, (null, gap));
        }
        row.Destroy();
    }

    private void RestoreRowOrder()
    {
        isInOrder = rows.Count == places.Count && rows.SequenceEqual(places.Select(place => place.Row));
        if (isInOrder || MustKeepPlaces) return;
        foreach (var (key, row) in places)
            if (key is null) row.Destroy();
        places.RemoveAll(place => place.Key is null);
        places.Sort((one, other) => rows.IndexOf(one.Row).CompareTo(rows.IndexOf(other.Row)));
        foreach (var row in rows) row.ChildIndex = int.MaxValue;
        isInOrder = true;
    }
}
