namespace Client;

/// <summary>A horizontal strip that comes to rest at one of several places, each a step from the next.</summary>
public sealed class SnapStrip : Component
{
    private const float AlignDur = 0.2f;

    /// <summary>A drag further than this share of a step goes on to the neighbour.</summary>
    private const float Threshold = 0.15f;

    public ScrollView scroll;

    private int count = 1;
    private int alignIndex = -1;
    private double beginAlignTime;
    private float beginAlignMoveR;
    private float touchDownMoveR;

    /// <summary>Where the strip stands, from 0 for the first place to 1 for the last.</summary>
    public float Ratio => scroll.Share;

    /// <summary>The place that is nearest.</summary>
    public int Index => Math.Clamp((int)MathF.Round(Ratio * Steps), 0, count - 1);

    private int Steps => Math.Max(count - 1, 1);

    /// <param name="width">How wide all of it is.</param>
    public void Set(int places, float width)
    {
        count = Math.Max(places, 1);
        alignIndex = -1;
        scroll.Content.Size = scroll.Content.Size with { X = width };
        scroll.Content.LayoutNow();
    }

    /// <summary>Stands at a place at once.</summary>
    public void Put(int index)
    {
        alignIndex = -1;
        scroll.Stop();
        scroll.Share = (float)index / Steps;
    }

    /// <summary>Glides on to a neighbour.</summary>
    public void Go(int by) => Align(Math.Clamp((alignIndex >= 0 ? alignIndex : Index) + by, 0, count - 1));

    /// <summary>Glides to a place.</summary>
    public void Align(int index)
    {
        scroll.Stop();
        (alignIndex, beginAlignMoveR, beginAlignTime) = (index, Ratio, World.Time.RealNow);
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
        Align(FindGoal(Ratio, touchDownMoveR, count));
    }

    /// <summary>Where a strip comes to rest that was let go between two places.</summary>
    internal static int FindGoal(float ratio, float before, int count)
    {
        var place = ratio * (count - 1);
        var left = (int)place;
        return place - left >= (ratio > before ? Threshold : 1 - Threshold) ? left + 1 : left;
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
