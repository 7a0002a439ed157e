namespace Client;

/// <summary>The park from above, and where the player stands in it.</summary>
public sealed partial class UIParkMap : UIPopWindow<SceneParkController>
{
    // The picture's margin, and how its size and middle fit the park.
    private const float Margin = 54;
    private const float AcrossPerSize = 0.18563789f / 107;
    private const float UpPerSize = 0.36686993f / 161;
    private static readonly Vector2 Middle = new(-5, -396);

    /// <summary>How far from a place a click still means it.</summary>
    private const float Reach = 24;

    public UIRect map;
    public UIRect selfPos;

    private SceneParkController? sceneParkController;

    protected override void OnOpened(SceneParkController? arg)
    {
        sceneParkController = arg;
        FixSelfPos();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "map"));
    }

    public override void OnClosed()
    {
        base.OnClosed();
        sceneParkController?.OnMapClose();
    }

    protected override void OnFrame() => FixSelfPos();

    /// <summary>
    /// A click on a place opens its page in the guide book, which leads there; one on the notice board shows what it says.
    /// </summary>
    public void OnClickMap()
    {
        var point = map.Transform.ToLocal(World.Ui.ToWorld(World.Input.Position));
        var place = new Vector2(
            (point.X - Middle.X) / ((map.Size.X - Margin) * AcrossPerSize), (point.Y - Middle.Y) / ((map.Size.Y - Margin) * UpPerSize));
        if (DebugGo(place)) return;
        var nearest = ParkDataManager.Instance.ParkGuideInfoList
            .Where(clause => clause is { Type: DefProto.ParkGuideType.PgtFacility, AutoPos: not null }).MinBy(Distance);
        var distance = nearest is null ? Reach : Math.Min(Distance(nearest), Reach);
        if (World.Find("ParkNotice")?.Transform.Position is { } board && Vector2.Distance(place, new Vector2(board.X, board.Z)) < distance)
        {
            Close();
            UIManager.Instance.OpenPopWindow(UIDef.UIParkNotice);
        }
        else if (nearest is not null && distance < Reach)
        {
            Close();
            UIParkGuide.OpenUIParkGuide(nearest.GuideId);
        }

        float Distance(DefProto.ParkGuideClause clause) => Vector2.Distance(place, new Vector2(clause.AutoPos.X, clause.AutoPos.Z));
    }

    private void FixSelfPos()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        var place = self.Transform.Position;
        selfPos.Offset = new Vector2(place.X * (map.Size.X - Margin) * AcrossPerSize, place.Z * (map.Size.Y - Margin) * UpPerSize) + Middle;
        selfPos.Transform.LocalRotation = Angle.ToRotation(0, 0, -self.Transform.Angles.Y);
    }
}
