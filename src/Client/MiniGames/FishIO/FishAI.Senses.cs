using Owner = DefProto.FishIO.Types.OwnerType;

namespace Client;

/// <summary>Lets a fish that is controlled by the AI notice threats and prey around it.</summary>
public abstract partial class FishAI
{
    private const float ThreatAngle = 40;
    private const float EscapeSpread = 30;
    private const float Overshoot = 1.5f;

    private float escapeDetectTimer;
    private float defendAttackDetectTimer;

    internal float AttackProbability => aiConfig.AttackProbability;

    internal float FindTargetProbability => aiConfig.FindTargetProbability;

    /// <summary>Returns whether this fish should flee from another one nearby. With a shield, it always flees and never attacks.</summary>
    public virtual bool NeedEscapeTargetFish(FishBase otherFish) =>
        otherFish != this
            && (HasShieldBuff || fishData.WeaponLevel <= otherFish.fishData.WeaponLevel)
            && GetDistanceTo(otherFish) < aiConfig.EscapeDetectRange;

    public virtual bool CanAttackTargetFish(FishBase otherFish) =>
        otherFish != this && !HasShieldBuff && GetDistanceTo(otherFish) < aiConfig.AttackDetectRange;

    /// <summary>Checks from time to time whether a dangerous fish is approaching. Returns false between these checks.</summary>
    /// <param name="escapeDirection">Direction in which this fish can flee.</param>
    public bool EscapeDetect(out Vector3 escapeDirection)
    {
        escapeDirection = default;
        if (!HasTimerElapsed(ref escapeDetectTimer, aiConfig.EscapeDetectInterval)) return false;
        foreach (var other in subGame.FishDict.Values)
        {
            if (!NeedEscapeTargetFish(other)) continue;
            var threat = other.fishData.Direction == default ? other.Facing : other.fishData.Direction;
            if (GetAngleBetween(threat, Transform.Position - other.Transform.Position) > ThreatAngle) continue;
            var sideways = new Vector3(-threat.Y, threat.X, 0);
            if (Vector3.Dot(sideways, new Vector3(moveDirection, 0)) < 0) sideways = -sideways;
            escapeDirection = Vector3.Transform(sideways, Angle.ToRotation(0, 0, GetRandomBetween(-EscapeSpread, EscapeSpread)));
            return true;
        }
        return false;
    }

    /// <summary>Returns a fish that this one can attack from behind, or null if there is none.</summary>
    public FishBase? AttackDetect()
    {
        foreach (var other in subGame.FishDict.Values)
        {
            var offset = other.Transform.Position - Transform.Position;
            if (CanAttackTargetFish(other) && Vector3.Dot(other.Facing, offset) > 0 && Vector3.Dot(Facing, offset) > 0) return other;
        }
        return null;
    }

    /// <summary>
    /// Checks from time to time whether another fish is very close and can be attacked. Returns false between these checks.
    /// </summary>
    /// <param name="attackDirection">Direction in which this fish must turn to hit the other one.</param>
    public bool DefendAttackDetect(out Vector3 attackDirection)
    {
        attackDirection = default;
        if (!HasTimerElapsed(ref defendAttackDetectTimer, aiConfig.DefendAttackInterval)) return false;
        var reach = basicSize * aiConfig.DefendAttackRate * fishData.FishScale;
        foreach (var other in subGame.FishDict.Values)
        {
            if (!CanAttackTargetFish(other) || GetDistanceTo(other) >= reach || other.fishData.WeaponLevel > fishData.WeaponLevel) continue;
            var nose = Vector3.Transform(realForward, fishData.Rotation);
            attackDirection = Maths.Normalize(nose + Overshoot * (other.Transform.Position - Transform.Position - nose));
            return true;
        }
        return false;
    }

    /// <summary>Returns the direction towards most of the small wild fish, or zero if there are none.</summary>
    public Vector3 DeterminePredatorDirection()
    {
        var sum = Vector3.Zero;
        foreach (var other in subGame.FishDict.Values)
            if (other.fishData.PlayerType == Owner.Pnpc) sum += other.Transform.Position - Transform.Position;
        return Maths.Normalize(sum);
    }

    /// <summary>Returns a random number of seconds for which the fish stays in a state.</summary>
    public float GetActionKeepDuration(FishAIStateType stateType)
    {
        var range = stateType switch
        {
            FishAIStateType.Random => aiConfig.RandomKeepDuration,
            FishAIStateType.Target => aiConfig.FindTargetKeepDuration,
            FishAIStateType.Attack => aiConfig.AttackKeepDuration,
            FishAIStateType.Escape => aiConfig.EscapeKeepDuration,
            _ => null,
        };
        return range is [var min, var max, ..] ? GetRandomBetween(min, max) : 0;
    }

    internal float GetRandomBetween(float min, float max) => min + World.Random.NextSingle() * (max - min);

    private static float GetAngleBetween(Vector3 a, Vector3 b) =>
        MathF.Acos(Math.Clamp(Vector3.Dot(Maths.Normalize(a), Maths.Normalize(b)), -1, 1)) * Angle.ToDegrees;

    private float GetDistanceTo(FishBase other) => Vector3.Distance(other.Transform.Position, Transform.Position);

    private bool HasTimerElapsed(ref float timer, float interval)
    {
        timer -= World.Time.Delta;
        if (timer >= 0) return false;
        timer = interval;
        return true;
    }
}
