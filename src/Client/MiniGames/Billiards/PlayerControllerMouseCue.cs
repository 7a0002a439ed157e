/*
 * Turns pointer input on the billiards table into cue rotation. An accepted press asks the server
 * for the cue and sets mouseDown, without which the held and release handlers do nothing. While
 * held, a drag adds small turns to targetRot, the cue eases towards it, and the angle is broadcast
 * at intervals. Release either aims at the clicked point or applies targetRot, then gives the cue
 * back.
 */
namespace Client;

/// <summary>
/// Lets the player aim in billiards. A click points the cue at a position, and dragging turns the cue around the white ball.
/// </summary>
public sealed class PlayerControllerMouseCue : Component, IPointerDown, IPointerHeld, IPointerUp
{
    /// <summary>Seconds after which a touch counts as a drag instead of a click.</summary>
    private const float dragThreshold = 0.2f;
    private const float dampTime = 0.2f;
    private const float syncInterval = 0.1f;

    private bool mouseDown;
    private float dragTimer;
    private float syncTimer;
    private Vector2 touchMousePos;
    private Quaternion targetRot;
    private Quaternion lastSyncRot;
    /// <summary>
    /// SmoothDamp keeps its speed here between frames, so it must be a field.
    /// </summary>
    private System.Numerics.Vector4 dampSpeed;

    private bool hasDrag => dragTimer > dragThreshold;

    private static CueControllerTarnby? Cue => BilliardGameManager.Instance.cueController;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    private static bool CanTurnCue =>
        Cue is { isServer: true, movingWhiteBall: false, ballsInMovement: false, shouldShot: false, spinShowed: false };

    public void OnPointerDown(PointerEvent pointer)
    {
        if (!CanTurnCue || Game is not { CanOperate: true } || Cue is not { } cue) return;
        cue.ResetCuePosition();
        // Read after ResetCuePosition. The error callback needs the local copy because dragging
        // changes targetRot before the answer arrives.
        var before = targetRot = lastSyncRot = cue.cue.Transform.Rotation;
        // If a teammate has taken the cue first, go back to the previous aim.
        GameService.Instance.BilliardStartOperate(err: (_, _) => cue.cue.Transform.Rotation = before);
        (mouseDown, dragTimer, syncTimer) = (true, 0, 0);
        touchMousePos = GetTablePosition(pointer);
    }

    public void OnPointerHeld(PointerEvent pointer)
    {
        if (!mouseDown) return;
        dragTimer += World.Time.UnscaledDelta;
        if (!hasDrag || !CanTurnCue || Game is not { CanOperate: true } || Cue is not { } cue) return;
        var holder = cue.cue.Transform;
        var position = GetTablePosition(pointer);
        // Each frame adds only the turn since the last handled position. The first drag frame also
        // includes movement made during the click threshold, because touchMousePos still holds the
        // press position.
        targetRot = Quaternion.Normalize(
            targetRot * GetHalfRotation(touchMousePos - holder.Position.DropZ(), position - holder.Position.DropZ()));
        touchMousePos = position;
        holder.Rotation = Util.SmoothDamp(holder.Rotation, targetRot, ref dampSpeed, dampTime);
        syncTimer -= World.Time.Delta;
        if (syncTimer > 0) return;
        syncTimer = syncInterval;
        // The absolute value is needed because q and -q are the same rotation. Turns below about
        // 0.05 degrees aren't sent.
        if (MathF.Abs(Quaternion.Dot(holder.Rotation, lastSyncRot)) > 0.9999999f) return;
        cue.BroadcastCueRotation();
        lastSyncRot = holder.Rotation;
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        if (!mouseDown) return;
        mouseDown = false;
        if (Cue is { } cue && CanTurnCue && Game is { CanOperate: true })
        {
            if (!hasDrag)
            {
                cue.RotateCueOnClick(pointer.Position);
            }
            else
            {
                // The eased rotation lags behind the drag, so jump to the full target before the
                // last broadcast.
                cue.cue.Transform.Rotation = targetRot;
                cue.BroadcastCueRotation();
            }
        }
        // Runs for each accepted press, even if the cue can't be turned any more, so that the cue
        // isn't kept.
        GameService.Instance.BilliardEndOperate();
    }

    /// <summary>Returns half the rotation from one direction to another, so that players can aim more precisely.</summary>
    private static Quaternion GetHalfRotation(Vector2 startDirection, Vector2 endDirection)
    {
        if (startDirection.Length() < 0.01f || endDirection.Length() < 0.01f) return Quaternion.Identity;
        // Wraps the difference to the shorter way round: from 170° to -170° gives -340°, which
        // becomes 20°, so the cue turns 10°.
        var angle = MathF.IEEERemainder(
            MathF.Atan2(endDirection.Y, endDirection.X) - MathF.Atan2(startDirection.Y, startDirection.X), MathF.Tau);
        return Quaternion.CreateFromAxisAngle(Vector3.UnitZ, angle / 2);
    }

    private Vector2 GetTablePosition(PointerEvent pointer) => World.Visuals.MainCamera?.ToWorld(pointer.Position, 0).DropZ() ?? default;
}
