/*
 * Adds moving eyelids to the base dog, and holds the action numbers that are compared with the
 * server's pushes. OpenEye and CloseEye only note where the eyelids start, where they should end
 * and how long it takes. OnFrame then moves them a little further each frame. It also advances the
 * turns of the base class, which would otherwise never progress.
 */
using DefProto;

namespace Client;

/// <summary>A dog that a couple owns or can adopt. It lives in the dog's home.</summary>
public sealed partial class PetDog : PetDogBase
{
    public const int FoodActionID = 70001;
    public const int WalkActionID = 10001;
    public const int RunActionID = 10002;
    public const int SpecialPlayBallIDFailure = 50001;
    public const int SpecialPlayBallIDHalf = 50002;
    public const int SpecialPlayBallIDSuccess = 50003;
    public const int ReturnOriginID = 4;
    public const int ConfuseID = 2;
    public const int TurnOutsideInID = 20002;
    public const int ConfuseCPID = 20003;
    public const int ConfusePlayBallID = 50001;
    public const int TouchHeadID = 30001;
    public const int TouchChinID = 30002;
    public const int TouchBodySitLeftID = 30003;
    public const int TouchBodySitRightID = 30007;

    private const float ClosedEyes = 100;

    private float eyeStartBlendValue;
    private float eyeTargetBlendValue;
    private float eyeAnimTimer;
    private float eyeAnimDuration;
    private bool isEyeAniming;

    public static LayerMask PetLayer => Layer.GetOrCreate("Pet");

    [NotASetting]
    public CPDogShampoo? m_CPDogShampoo { get; private set; }

    public static PetDog CreateDog() => new SceneObject("dog") { Layer = Layer.GetOrCreate("Pet") }.Add<PetDog>();

    public override void SetShowModel(PetAspect? modelData)
    {
        base.SetShowModel(modelData);
        // Look this up after the base call, which may have replaced the model.
        m_CPDogShampoo = modelObj?.GetBelow<CPDogShampoo>();
    }

    public void OpenEye(float duration) => MoveEyelids(0, duration);

    public void CloseEye(float duration) => MoveEyelids(ClosedEyes, duration);

    /// <summary>
    /// Shape 0 is the eyelids, from 0 for open to 100 for closed. SetDogMeshShow leaves it alone.
    /// </summary>
    public float GetEyeBlendValue() => skinRender?.GetShapeWeight(0) ?? 0;

    public void SetEyeBlendValue(float value) => skinRender?.SetShapeWeight(0, value);

    protected override void OnFrame()
    {
        TweenRotateUpdate();
        if (!isEyeAniming) return;
        eyeAnimTimer += World.Time.Delta;
        // When closing takes 0.2 seconds, 0.05 seconds give a share of 0.25 and move open eyes to
        // 25.
        var share = Math.Clamp(eyeAnimTimer / eyeAnimDuration, 0, 1);
        SetEyeBlendValue(Maths.Lerp(eyeStartBlendValue, eyeTargetBlendValue, share));
        isEyeAniming = share < 1;
    }

    /// <summary>
    /// A looping sound would otherwise go on after the dog is disabled.
    /// </summary>
    protected override void OnDisable() => StopActionEffectSound();

    /// <summary>
    /// Starts from the current weight, so a blink that is reversed halfway doesn't jump.
    /// </summary>
    private void MoveEyelids(float closedPercent, float duration) =>
        (eyeStartBlendValue, eyeTargetBlendValue, eyeAnimTimer, eyeAnimDuration, isEyeAniming) =
            (GetEyeBlendValue(), closedPercent, 0, duration, true);
}
