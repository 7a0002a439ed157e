namespace Client;

/// <summary>A horizontal list that players scroll. It always stops at one of its items.</summary>
public sealed class SnapStrip : Component
{
    private const float AlignDur = 0.2f;

    /// <summary>How far players must drag the list to reach the next item, as a share of an item's width.</summary>
    private const float Threshold = 0.15f;

    public ScrollView scroll;

    private int count = 1;
    private int alignIndex = -1;
    private double beginAlignTime;
    private float beginAlignMoveR;
    private float touchDownMoveR;

    /// <summary>The scroll position, from 0 at the first item to 1 at the last.</summary>
    public float Ratio => scroll.Share;

    /// <summary>The index of the item that is nearest to the scroll position.</summary>
    public int NearestIndex => Math.Clamp((int)MathF.Round(Ratio * Steps), 0, count - 1);

    private int Steps => Math.Max(count - 1, 1);

    /// <summary>Prepares the list for a number of items.</summary>
    /// <param name="contentWidth">Width of the scrollable content.</param>
    public void SetItems(int itemCount, float contentWidth)
    {
        count = Math.Max(itemCount, 1);
        alignIndex = -1;
        scroll.Content.Size = scroll.Content.Size with { X = contentWidth };
        scroll.Content.UpdateLayoutNow();
    }

    /// <summary>Jumps to an item without scrolling.</summary>
    public void JumpTo(int itemIndex)
    {
        alignIndex = -1;
        scroll.Stop();
        scroll.Share = (float)itemIndex / Steps;
    }

    /// <summary>Scrolls forwards by a number of items, or backwards if the number is negative.</summary>
    public void Go(int itemCount) => ScrollTo(Math.Clamp((alignIndex >= 0 ? alignIndex : NearestIndex) + itemCount, 0, count - 1));

    /// <summary>Scrolls smoothly to an item.</summary>
    public void ScrollTo(int itemIndex)
    {
        scroll.Stop();
        (alignIndex, beginAlignMoveR, beginAlignTime) = (itemIndex, Ratio, World.Time.RealNow);
    }

    public void OnClickBefore() => Go(-1);

    public void OnClickNext() => Go(1);

    public void OnDragBegan()
    {
        touchDownMoveR = Ratio;
        alignIndex = -1;
    }

    public void OnDragEnded()
    {
        if (Ratio is <= 0 or >= 1 || Ratio == touchDownMoveR) return;
        ScrollTo(FindStopIndex(Ratio, touchDownMoveR, count));
    }

    /// <summary>Returns the index of the item to which the list moves after a drag.</summary>
    internal static int FindStopIndex(float endRatio, float startRatio, int itemCount)
    {
        var position = endRatio * (itemCount - 1);
        var previousIndex = (int)position;
        return position - previousIndex >= (endRatio > startRatio ? Threshold : 1 - Threshold) ? previousIndex + 1 : previousIndex;
    }

    protected override void OnFrame()
    {
        if (alignIndex < 0) return;
        scroll.Stop();
        var share = (float)((World.Time.RealNow - beginAlignTime) / AlignDur);
        var goal = (float)alignIndex / Steps;
        scroll.Share = share >= 1 ? goal : goal + (1 - share) * (beginAlignMoveR - goal);
        if (share >= 1) alignIndex = -1;
    }
}
