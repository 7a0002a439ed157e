namespace Client;

/// <summary>The park from above, and where the player stands in it.</summary>
public sealed class UIParkMap : UIPopWindow
{
    public UIRect map;
    public UIRect selfPos;

    /// <summary>How much of the park the picture shows, in units of the world.</summary>
    public float parkSize = 160;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        FixSelfPos();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, new Dictionary<string, string> { ["ui_name"] = "map" });
    }

    protected override void OnFrame() => FixSelfPos();

    private void FixSelfPos()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        var place = self.Transform.Position;
        selfPos.Offset = new Vector2(place.X, place.Z) * (map.Width / parkSize);
        selfPos.Transform.LocalRotation = Angle.ToRotation(0, 0, -self.Transform.Angles.Y);
    }
}
