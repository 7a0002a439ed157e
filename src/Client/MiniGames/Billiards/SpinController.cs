using DefProto;
using Relayed = DefProto.BilliardsCustomData.Types.Type;

namespace Client;

/// <summary>An enlarged picture of the white ball, on which the player chooses where the cue hits it.</summary>
public sealed class SpinController : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float MaxOffset = 1.65f;
    private const float SpinFactor = -1 / 20f;

    /// <summary>
    /// Marks where the cue will hit the white ball. <see cref="circle2"/> is the same mark on the small picture of the ball.
    /// </summary>
    public SceneObject circle1;
    public SceneObject circle2;

    /// <summary>The dark background behind the enlarged ball.</summary>
    public Animator blackRect;
    public Collider coll;
    public CueControllerTarnby cueControllerScript;

    private bool mouseDown;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    public void Show()
    {
        cueControllerScript.spinShowed = true;
        coll.Enabled = true;
        Get<Animator>()?.Play("CueSpinFade");
        blackRect.Play("ChangeAlpha");
    }

    public void OnPointerDown(PointerEvent pointer)
    {
        if (!cueControllerScript.isServer || Game is not { CanOperate: true }) return;
        mouseDown = true;
        GameService.Instance.BilliardStartOperate();
        OnPointerHeld(pointer);
    }

    public void OnPointerHeld(PointerEvent pointer)
    {
        if (!mouseDown || !cueControllerScript.isServer || Game is not { CanOperate: true } || World.Visuals.MainCamera is not { } camera)
            return;
        // Use the ball's own axes, because the ball stays upright when the table is turned for wide screens.
        var point = Transform.ToLocal(new Vector3(camera.ToWorld(pointer.Position, 0).DropZ(), Transform.Position.Z)).DropZ();
        if (point.Length() > MaxOffset) point = Vector2.Normalize(point) * MaxOffset;
        SetHitPoint(point);
        GameService.Instance.BilliardBroadcast(Relayed.EshotPosition, new BilliardsCustomData.Types.ShotPositionParam
        {
            Position = circle2.Transform.LocalPosition,
            OriginUid = DataManager.Instance.uid,
        });
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        if (!mouseDown) return;
        hideController();
        GameService.Instance.BilliardEndOperate();
    }

    public void hideController()
    {
        mouseDown = false;
        if (!cueControllerScript.spinShowed) return;
        cueControllerScript.spinShowed = false;
        coll.Enabled = false;
        Get<Animator>()?.Play("CueSpinFadeOut");
        blackRect.Play("ChangeAlphaBackwards");
    }

    /// <summary>Moves the mark on the white ball back to its centre for the next turn.</summary>
    public void resetPositions() => SetHitPoint(default);

    public void changePositionOpponent(Vector3 hitPoint) => SetHitPoint(hitPoint.DropZ());

    protected override void OnStart() => coll.Enabled = false;

    private void SetHitPoint(Vector2 point)
    {
        circle1.Transform.LocalPosition = new Vector3(point, circle1.Transform.LocalPosition.Z);
        circle2.Transform.LocalPosition = new Vector3(point, circle2.Transform.LocalPosition.Z);
        cueControllerScript.trickShotAdd = new Vector3(0, point.X * SpinFactor, point.Y * SpinFactor);
    }
}
