namespace Engine;

/// <summary>The rows of a scrolling list, made from a hidden first one and filled by whoever owns the list.</summary>
public sealed class RowList : Component
{
    private readonly List<SceneObject> rows = [];

    /// <summary>What every row is copied from.</summary>
    public SceneObject Template { get; set; } = null!;

    public ScrollView View { get; set; } = null!;

    public IReadOnlyList<SceneObject> Rows => rows;

    /// <summary>Shows so many rows, and has each filled anew.</summary>
    /// <param name="fill">Gets a row and its number from 0.</param>
    public void Show(int count, Action<SceneObject, int> fill)
    {
        Template.IsActive = false;
        while (rows.Count > count)
        {
            rows[^1].Destroy();
            rows.RemoveAt(rows.Count - 1);
        }
        while (rows.Count < count)
        {
            var row = Template.CopyTo(View.Content.Object);
            row.IsActive = true;
            rows.Add(row);
        }
        for (var i = 0; i < count; i++) fill(rows[i], i);
    }

    /// <summary>Takes out rows wherever they are; the others keep what the player is doing in them.</summary>
    public void Drop(Predicate<SceneObject> isGone)
    {
        foreach (var row in rows.FindAll(isGone))
        {
            row.Destroy();
            rows.Remove(row);
        }
    }

    /// <summary>Brings the last row into view.</summary>
    public void GoToEnd()
    {
        View.Content.LayoutNow();
        View.Scrolled = View.Most;
    }

    public void GoToStart() => View.Scrolled = 0;
}
