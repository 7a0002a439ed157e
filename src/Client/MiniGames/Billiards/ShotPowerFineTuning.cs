namespace Client;

/// <summary>A wheel beside the billiards table that turns the cue by small angles.</summary>
public sealed class ShotPowerFineTuning : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float UploadInterval = 0.1f;
    private const float DragFactor = 40;

    public float MoveFactor = 0.06f;
    public float RotateFactor = 0.35f;

    /// <summary>The ribs on the wheel, which move when it turns.</summary>
    public SceneObject[] ribs = [];
    public float spacing = 0.3f;

    /// <summary>Half the visible height of the wheel.</summary>
    public float reach = 1.6f;
    public CueControllerTarnby cueController;

    private float wheelPosition;
    private float uploadTimer;
    private Quaternion lastCueRot;
    private bool mouseDown;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    private bool CanTurnCue =>
        cueController is { isServer: true, ballsInMovement: false, movingWhiteBall: false, shouldShot: false }
            && Game is { CanOperate: true };

    public void OnPointerDown(PointerEvent pointer)
    {
        if (cueController is not { isServer: true, ballsInMovement: false, shouldShot: false } || Game is not { CanOperate: true }) return;
        mouseDown = true;
        lastCueRot = cueController.cue.Transform.Rotation;
        uploadTimer = 0;
        cueController.ResetCuePosition();
        GameService.Instance.BilliardStartOperate();
    }

    public void OnPointerHeld(PointerEvent pointer)
    {
        if (!mouseDown || !CanTurnCue || World.Visuals.MainCamera is not { } camera) return;
        uploadTimer -= World.Time.UnscaledDelta;
        // Measure the drag along the wheel, because the wheel lies on its side on wide screens.
        var up = (camera.ToScreen(Transform.Position + Transform.Up) - camera.ToScreen(Transform.Position)).DropZ();
        var distance = Vector2.Dot(pointer.Delta, Vector2.Normalize(up)) * DragFactor / World.Surface.Dpi;
        TurnWheel(distance * MoveFactor);
        var cue = cueController.cue.Transform;
        var angles = cue.Angles;
        cue.Angles = angles with { Z = angles.Z + distance * RotateFactor };
        if (uploadTimer > 0) return;
        uploadTimer = UploadInterval;
        if (cue.Rotation == lastCueRot) return;
        cueController.BroadcastCueRotation();
        lastCueRot = cue.Rotation;
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        if (!mouseDown) return;
        mouseDown = false;
        if (CanTurnCue) cueController.BroadcastCueRotation();
        GameService.Instance.BilliardEndOperate();
    }

    protected override void OnStart() => TurnWheel(0);

    /// <summary>Turns the wheel. Ribs that disappear at one end return at the other, and look narrower near the ends.</summary>
    private void TurnWheel(float distance)
    {
        wheelPosition += distance;
        var half = ribs.Length * spacing / 2;
        for (var i = 0; i < ribs.Length; i++)
        {
            var position = MathF.IEEERemainder(i * spacing + wheelPosition, ribs.Length * spacing);
            var angle = position / half * MathF.PI / 2;
            ribs[i].Transform.LocalPosition = ribs[i].Transform.LocalPosition with { Y = MathF.Sin(angle) * reach };
            ribs[i].Transform.LocalScale = new Vector3(1, MathF.Max(MathF.Cos(angle), 0.05f), 1);
        }
    }
}
