/*
 * Keeps a mark on screen over a fixed world point until its time runs out, then releases the
 * window. SetAimTransPos must come first, because the remaining time starts at zero.
 */
namespace Client;

/// <summary>The target that marks a cat while a bomb is flying towards it.</summary>
public sealed class SubGameBombGift : UITopWindow
{
    public UIRect _AimRectTrans;

    private Vector3 _RecordPos;
    private float left;

    public void SetAimTransPos(Vector3 markPosition, float durationSeconds)
    {
        (_RecordPos, left) = (markPosition, durationSeconds);
        UpdateMarkPosition();
    }

    protected override void OnAfterFrame()
    {
        left -= World.Time.Delta;
        if (left > 0) UpdateMarkPosition();
        else Release();
    }

    private void UpdateMarkPosition()
    {
        if (World.Visuals.MainCamera is not { } camera) return;
        // Projecting again each frame keeps the mark on the point while the camera moves.
        var point = camera.ToScreen(_RecordPos);
        _AimRectTrans.Offset = _AimRectTrans.Parent!.FromSurface(new Vector2(point.X, point.Y));
    }
}
