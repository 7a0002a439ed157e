namespace Client;

/// <summary>A map of the park that shows where the player is.</summary>
public sealed partial class UIParkMap : UIPopWindow<SceneParkController>
{
    // These four values convert a position in the park into a position on the map.
    private const float Margin = 54;
    private const float AcrossPerSize = 0.18563789f / 107;
    private const float UpPerSize = 0.36686993f / 161;
    private static readonly Vector2 Middle = new(-5, -396);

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

    /// <summary>Opens the guide book at a place on the map, so that it can lead the player there.</summary>
    public void OnClickPlace(int guidePageId)
    {
        Close();
        UIParkGuide.OpenUIParkGuide(guidePageId);
    }

    /// <summary>Opens the park's announcements when the player clicks the notice board on the map.</summary>
    public void OnClickBoard()
    {
        Close();
        UIManager.Instance.OpenPopWindow(UIDef.UIParkNotice);
    }

    private void FixSelfPos()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        var position = self.Transform.Position;
        selfPos.Offset = new Vector2(position.X * (map.Size.X - Margin) * AcrossPerSize, position.Z * (map.Size.Y - Margin) * UpPerSize)
            + Middle;
        selfPos.Transform.LocalRotation = Angle.ToRotation(0, 0, -self.Transform.Angles.Y);
    }
}
