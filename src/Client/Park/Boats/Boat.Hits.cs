namespace Client;

/// <summary>Finds the targets that a boat's shots hit, and spins a boat that was hit by a mine.</summary>
public sealed partial class Boat
{
    private const int rotateTimes = 4;
    private const float hitAnimDuration = 1;

    /// <summary>How strongly a spinning boat is coloured, from 0 to 1. The sequence takes one second, and then repeats.</summary>
    public float[] HitAnimColorCurve = [0, 1, 0];
    public Color StartColor = Color.White;
    public Color EndColor = new(1, 0.35f, 0.3f);
    public SoundSource? HitAnimAudio;

    private readonly List<Boat> allHitBoats = [];
    private readonly List<TargetShip> allHitShips = [];
    private readonly HashSet<Boat> hitBoatSet = [];
    private readonly HashSet<TargetShip> hitShipSet = [];
    private readonly List<Hit> rayHits = [];
    private readonly List<Collider> overlaps = [];
    private long hitFinishTime;
    private long hitRotateDuration;
    private Quaternion startRotateRot = Quaternion.Identity;
    private Model? hitMaterial;
    private float hitAnimTimer;
    private int killerBoat;

    /// <summary>Whether the boat is spinning after a hit, and can't be steered.</summary>
    public bool CurrentInHitRotateState { get; private set; }

    public bool CanAttack => !IsDeath && !CurrentInHitRotateState;

    public void SetDeathInfo(int killerBoatId) => this.killerBoat = killerBoatId;

    /// <summary>Finds the boats and ships that a fan of rays hits.</summary>
    /// <param name="angle">The maximum width of the fan in degrees.</param>
    /// <param name="rayCount">The number of rays on each side, including the middle one.</param>
    public void GetAllHitBoat_Fan(
        Vector3 center, Vector3 forward, float angle, float range, List<Boat> hitBoats, List<TargetShip> hitShips, int rayCount)
    {
        var step = angle * 0.5f / rayCount;
        for (var i = 0; i < rayCount; i++)
        {
            CastRay(-step * i);
            CastRay(step * i);
        }
        FillHitLists(hitBoats, hitShips);

        void CastRay(float turn)
        {
            World.Physics.RaycastAll(
                center, Vector3.Transform(forward, Angle.YawToRotation(turn)), rayHits, range, LayerMask.FromNames("Boat"));
            foreach (var hit in rayHits) Count(hit.Collider);
        }
    }

    public void GetAllHitBoat_Circle(Vector3 center, float range, List<Boat> hitBoats, List<TargetShip> hitShips)
    {
        World.Physics.FindInSphere(center, range, overlaps, LayerMask.FromNames("Boat"));
        foreach (var collider in overlaps) Count(collider);
        FillHitLists(hitBoats, hitShips);
    }

    /// <summary>Makes the boat's shield flash after it has blocked an attack.</summary>
    public void ShowShieldProtectFX() => ShowTemporaryEffect("Skill_Shield.prefab", default);

    public void EnterHitRotateState(long finishTime, float duration)
    {
        if (CurrentInHitRotateState || IsDeath) return;
        CurrentInHitRotateState = true;
        (hitFinishTime, hitRotateDuration, startRotateRot) = (finishTime, (long)(duration * 1000), Transform.Rotation);
        hitMaterial = currentBoatModel?.Get<Model>();
        hitAnimTimer = 0;
        HitAnimAudio?.Play();
        body.Velocity = body.Spin = default;
        body.IsKinematic = true;
        // The spin is updated in every frame, so it needs no smoothing between physics steps.
        Get<StepSmoothing>()?.Enabled = false;
    }

    public void HitRotateStateUpdate()
    {
        if (!CurrentInHitRotateState) return;
        hitAnimTimer += World.Time.Delta;
        var phase = Math.Clamp(hitAnimTimer / hitAnimDuration, 0, 1);
        if (phase >= 1) hitAnimTimer = 0;
        if (hitMaterial is { } material) material.Color = Color.Lerp(StartColor, EndColor, SampleCurve(HitAnimColorCurve, phase));
        var left = hitFinishTime - TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        if (left < 0) ExitHitRotateState();
        else if (hitRotateDuration > 0)
            Transform.Rotation = startRotateRot
                * Angle.YawToRotation(rotateTimes * 360 * Math.Clamp((float)left / hitRotateDuration, 0, 1));
    }

    public void ExitHitRotateState()
    {
        if (!CurrentInHitRotateState) return;
        CurrentInHitRotateState = false;
        if (hitMaterial is { } material) material.Color = StartColor;
        hitMaterial = null;
        HitAnimAudio?.Stop();
        Get<StepSmoothing>()?.Enabled = true;
        if (!IsBoating) return;
        Transform.Rotation = startRotateRot;
        body.IsKinematic = false;
    }

    private static float SampleCurve(float[] curve, float progress)
    {
        if (curve.Length == 0) return 0;
        var at = progress * (curve.Length - 1);
        var before = (int)at;
        return Maths.Lerp(curve[before], curve[Math.Min(before + 1, curve.Length - 1)], at - before);
    }

    private void Count(Collider hitCollider)
    {
        if (hitCollider.Object.GetAbove<Boat>() is { IsSelfBoat: false, IsBoating: true, IsDeath: false } boat) hitBoatSet.Add(boat);
        if (hitCollider.Object.GetAbove<TargetShip>() is { IsDeath: false } ship) hitShipSet.Add(ship);
    }

    private void FillHitLists(List<Boat> hitBoats, List<TargetShip> hitShips)
    {
        hitBoats.Clear();
        hitBoats.AddRange(hitBoatSet);
        hitBoatSet.Clear();
        hitShips.Clear();
        hitShips.AddRange(hitShipSet);
        hitShipSet.Clear();
    }
}
