using DefProto;
using Relayed = DefProto.BilliardsCustomData.Types.Type;

namespace Client;

/// <summary>An enlarged picture of the white ball, on which the player chooses where the cue hits it.</summary>
public sealed class SpinController : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float Reach = 1.65f;
    private const float SpinShare = -1 / 20f;

    /// <summary>
    /// The dot that marks where the cue will hit. <see cref="circle2"/> is the same dot on the small picture of the ball.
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
        if (!mouseDown || !cueControllerScript.isServer || Game is not { CanOperate: true } || World.Visuals.Main is not { } camera) return;
        // Convert the position to the ball's own axes, because the ball stays upright when the table is rotated.
        var place = Transform.ToLocal(new Vector3(camera.ToWorld(pointer.Position, 0).Flat(), Transform.Position.Z)).Flat();
        if (place.Length() > Reach) place = Vector2.Normalize(place) * Reach;
        Put(place);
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

    /// <summary>Moves the dot back to the centre for the next turn.</summary>
    public void resetPositions() => Put(default);

    public void changePositionOpponent(Vector3 position) => Put(position.Flat());

    protected override void OnStart() => coll.Enabled = false;

    private void Put(Vector2 place)
    {
        circle1.Transform.LocalPosition = new Vector3(place, circle1.Transform.LocalPosition.Z);
        circle2.Transform.LocalPosition = new Vector3(place, circle2.Transform.LocalPosition.Z);
        cueControllerScript.trickShotAdd = new Vector3(0, place.X * SpinShare, place.Y * SpinShare);
    }
}
