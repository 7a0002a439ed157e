using DefProto;
using Relayed = DefProto.BilliardsCustomData.Types.Type;

namespace Client;

/// <summary>A large white ball with a dot where the cue will hit it.</summary>
public sealed class SpinController : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float Reach = 1.65f;
    private const float SpinShare = -1 / 20f;

    /// <summary>The dot on the large ball, and its twin on the small one.</summary>
    public SceneObject circle1;
    public SceneObject circle2;

    /// <summary>The dark behind the ball.</summary>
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
        // The ball stands upright however the table lies.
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

    /// <summary>Back to the middle, for the next turn.</summary>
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
