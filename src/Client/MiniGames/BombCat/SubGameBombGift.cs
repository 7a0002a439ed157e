namespace Client;

/// <summary>Marks the cat at which a bomb is being thrown. The mark stays on the cat when the camera moves.</summary>
public sealed class SubGameBombGift : UITopWindow
{
    public UIRect _AimRectTrans;

    private Vector3 _RecordPos;
    private float left;

    public void SetAimTransPos(Vector3 place, float seconds)
    {
        (_RecordPos, left) = (place, seconds);
        Follow();
    }

    protected override void OnAfterFrame()
    {
        left -= World.Time.Delta;
        if (left > 0) Follow();
        else Release();
    }

    private void Follow()
    {
        if (World.Visuals.Main is not { } camera) return;
        var point = camera.ToScreen(_RecordPos);
        _AimRectTrans.Offset = _AimRectTrans.Parent!.FromSurface(new Vector2(point.X, point.Y));
    }
}
