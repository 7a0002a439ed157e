/*
 * Moves a bomb along an arc, frame by frame, from where it is to a point one unit above its
 * target. SetTargetTrans starts a flight that ends in PlayBombEffect, while SetMiddleTrans starts
 * one that just removes the bomb. The object destroys itself in both cases, so the thrower needn't
 * keep track of it.
 */
namespace Client;

/// <summary>A bomb that flies to a cat and explodes there.</summary>
public sealed class SubGameBombCatBombEffect : Component
{
    private const float SecondsPerUnit = 0.2f;
    private const float Height = 1.6f;
    private const int FadeTime = 900;

    public SceneObject _BombObj;
    public Particles _EffectObj;

    private Vector3 from;
    private Vector3 to;
    private float duration;
    /// <summary>
    /// Seconds since the flight began, or negative while the bomb isn't flying.
    /// </summary>
    private float age = -1;
    private bool isHarmless;

    /// <summary>
    /// A flight takes 0.2 seconds per unit, so 3 units take 0.6 seconds. The minimum of 0.1 keeps
    /// OnFrame from dividing by zero when start and target are the same.
    /// </summary>
    public static float GetFlightTime(Vector3 start, Vector3 target) => Math.Max(Vector3.Distance(start, target) * SecondsPerUnit, 0.1f);

    /// <summary>Throws the bomb to a position, where it disappears without an explosion.</summary>
    public void SetMiddleTrans(Vector3 targetPosition)
    {
        Object.SetParent(null, keepPlace: true);
        // SetTargetTrans adds one unit of height, so take it off first to end exactly at the given
        // position. It also resets isHarmless, which is why the flag is set afterwards.
        SetTargetTrans(targetPosition - Vector3.UnitY);
        isHarmless = true;
    }

    public void SetTargetTrans(Vector3 targetPosition)
    {
        // The flight starts at the current world position, so detach the bomb from a moving parent
        // before calling this.
        isHarmless = false;
        (from, to, age) = (Transform.Position, targetPosition + Vector3.UnitY, 0);
        duration = GetFlightTime(from, to);
    }

    public void PlayBombEffect()
    {
        Object.SetParent(null, keepPlace: true);
        _BombObj.IsActive = false;
        _EffectObj.Play();
        SoundManager.Instance.PlayEffectMusic("Assets/Art_MiniGame/Content/BombCat/Sound/explosion_rocket.wav");
        Object.DestroyAfter(FadeTime);
    }

    protected override void OnFrame()
    {
        if (age < 0) return;
        age += World.Time.Delta;
        var share = Math.Min(age / duration, 1);
        Transform.Position = Util.GetCurvePos(from, (from + to) / 2 + new Vector3(0, Height, 0), to, share);
        if (share < 1) return;
        // Stop the flight first, because the object lives on while the explosion fades and would
        // otherwise explode again in the next frame.
        age = -1;
        if (isHarmless) Util.DestroySceneObject(this);
        else PlayBombEffect();
    }
}
