namespace Client;

/// <summary>A wheel beside the billiards table that turns the cue by small angles.</summary>
public sealed class ShotPowerFineTuning : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float Interval = 0.1f;
    private const float Finger = 40;

    public float MoveFactor = 0.06f;
    public float RotateFactor = 0.35f;

    /// <summary>The ribs on the wheel, which move when it turns.</summary>
    public SceneObject[] ribs = [];
    public float spacing = 0.3f;

    /// <summary>Half of the wheel's visible height.</summary>
    public float reach = 1.6f;
    public CueControllerTarnby cueController;

    private float scrolled;
    private float uploadTimer;
    private Quaternion lastCueRot;
    private bool mouseDown;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    private bool MayTurn =>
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
        if (!mouseDown || !MayTurn || World.Visuals.Main is not { } camera) return;
        uploadTimer -= World.Time.UnscaledDelta;
        // Measure the drag along the wheel, because the wheel is horizontal when the table is.
        var up = (camera.ToScreen(Transform.Position + Transform.Up) - camera.ToScreen(Transform.Position)).Flat();
        var way = Vector2.Dot(pointer.Delta, Vector2.Normalize(up)) * Finger / World.Surface.Dpi;
        Scroll(way * MoveFactor);
        var cue = cueController.cue.Transform;
        var angles = cue.Angles;
        cue.Angles = angles with { Z = angles.Z + way * RotateFactor };
        if (uploadTimer > 0) return;
        uploadTimer = Interval;
        if (cue.Rotation == lastCueRot) return;
        cueController.TellRotation();
        lastCueRot = cue.Rotation;
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        if (!mouseDown) return;
        mouseDown = false;
        if (MayTurn) cueController.TellRotation();
        GameService.Instance.BilliardEndOperate();
    }

    protected override void OnStart() => Scroll(0);

    /// <summary>Turns the wheel. Ribs that disappear at one end return at the other, and look narrower near the ends.</summary>
    private void Scroll(float way)
    {
        scrolled += way;
        var half = ribs.Length * spacing / 2;
        for (var i = 0; i < ribs.Length; i++)
        {
            var place = MathF.IEEERemainder(i * spacing + scrolled, ribs.Length * spacing);
            var angle = place / half * MathF.PI / 2;
            ribs[i].Transform.LocalPosition = ribs[i].Transform.LocalPosition with { Y = MathF.Sin(angle) * reach };
            ribs[i].Transform.LocalScale = new Vector3(1, MathF.Max(MathF.Cos(angle), 0.05f), 1);
        }
    }
}
