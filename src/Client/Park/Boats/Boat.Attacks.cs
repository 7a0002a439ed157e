using System.Collections;
using DefProto;
using Color = Engine.Color;
using EWeapon = DefProto.BoatDef.Types.EWeapon;
using Transform = Engine.Transform;

namespace Client;

/// <summary>Shows a boat's attacks and its sinking in the sea battle, and reports hits to the server.</summary>
public sealed partial class Boat : ITriggerListener
{
    private const float FlightTime = 1;
    private const float FadeTime = 2;
    private const float FlameWait = 0.25f;
    private const float FlameTime = 0.75f;
    private const float FlameEnd = 0.5f;
    private const float FanAngle = 60;
    private const int FanRays = 5;
    private const float MineHeight = 10;
    private const float ShellHeight = 20;
    private const float SinkTime = 2;
    private const int ReportDelay = 10000;
    private static readonly Vector3 SinkOffset = new(0, -3, 0);

    private readonly List<int> allHitBoatIds = [];
    private readonly List<long> allHitShipIds = [];

    public Transform WeaponTrans { get; private set; }

    public Routine? DeathRoutine { get; private set; }

    private static SceneObject? EffectRoot => Sea?.EffectRoot;

    public void Attck(BoatEvent.Types.AttackParam attackParam)
    {
        switch (attackParam.Weapon)
        {
            case EWeapon.Cannon: StartRoutine(CannonAttack(attackParam)); break;
            case EWeapon.Mine: StartRoutine(MineAttack(attackParam)); break;
            case EWeapon.Thrower: StartRoutine(ThrowerAttackFlow(attackParam)); break;
        }
    }

    public void TriggerMineTrap(PickableProp mineProp, BoatEvent.Types.PickupParam pickupParam) =>
        StartRoutine(TriggerMineTrapFlow(mineProp.Transform.Position, mineProp.FromBoatID));

    /// <summary>
    /// Picks up a floating item when the boat touches it. Only the client that moves the boat asks the server for the item.
    /// </summary>
    void ITriggerListener.OnTriggerEnter(Collider other)
    {
        if (!IsSelfController || other.Object.GetBelow<PickableProp>() is not { } prop) return;
        var pickTime = TimeUtil.GetServerTimeStampToMilliseconds();
        GameService.Instance.BoatPickupProp(
            prop.Uid, null, (code, message) => prop.RunAfter(ReportDelay, () => prop.ReportInfoMsg(code, message, pickTime)));
    }

    private static TableBoat_Weapon? FindWeaponConfig(EWeapon weapon) => DoubleBoatController.GetWeaponConfig(weapon);

    private static Vector3 GetTargetPosition(BoatEvent.Types.AttackParam attack) =>
        attack.Transform?.Position;

    private static void PlaySound(SceneObject effect) => effect.GetBelow<SoundSource>()?.Play();

    private bool IsAttackByLocalPlayer(BoatEvent.Types.AttackParam attack) => IsSelfBoat && attack.AttackerUid == OwnUid;

    private IEnumerator ThrowerAttackFlow(BoatEvent.Types.AttackParam attack)
    {
        if (FindWeaponConfig(attack.Weapon) is not { } row || CreateEffect("Parent.prefab", WeaponTrans.Object, default) is not { } flame)
            yield break;
        PlaySound(flame);
        yield return Wait.Seconds(FlameWait);

        if (IsAttackByLocalPlayer(attack))
        {
            var mouth = WeaponTrans.Position with { Y = Transform.Position.Y + 1 };
            GetAllHitBoat_Fan(mouth, flame.Transform.Forward, FanAngle, row.DamageRange, allHitBoats, allHitShips, FanRays);
            ReportHitsToServer(default);
        }
        yield return Wait.Seconds(FlameTime);

        flame.GetBelow<Particles>()?.Stop();
        flame.GetBelow<SoundSource>()?.Stop();
        yield return Wait.Seconds(FlameEnd);
        Util.DestroySceneObject(flame);
    }

    private IEnumerator MineAttack(BoatEvent.Types.AttackParam attack)
    {
        var (start, target) = (WeaponTrans.Position, GetTargetPosition(attack));
        var middle = start + (target - start) * 0.7f + new Vector3(0, MineHeight, 0);
        return Shoot(attack, "BubbleAcidExplosion.prefab", "Mine", target, share => Util.GetCurvePos(start, middle, target, share));
    }

    private IEnumerator CannonAttack(BoatEvent.Types.AttackParam attack)
    {
        var target = GetTargetPosition(attack);
        var start = target + new Vector3(0, ShellHeight, 0);
        return Shoot(attack, "GroundSlamGreen.prefab", "Mine2", target, share => Vector3.Lerp(start, target, share));
    }

    /// <summary>Moves a shot along its path to the target, where it explodes.</summary>
    /// <param name="shellPartName">The name of the part that flies. It is hidden when the shot explodes.</param>
    /// <param name="getShotPosition">Returns the shot's position for a given progress, from 0 at the start to 1 at the target.</param>
    private IEnumerator Shoot(
        BoatEvent.Types.AttackParam attack, string effectName, string shellPartName, Vector3 target, Func<float, Vector3> getShotPosition)
    {
        if (FindWeaponConfig(attack.Weapon) is not { } row
            || CreateEffect(effectName, EffectRoot, getShotPosition(0), inWorld: true) is not { } shot)
            yield break;
        var sight = CreateEffect("FrontSight.prefab", EffectRoot, target, inWorld: true);
        var flying = shot.Find(shellPartName);
        Tint(flying, BoatMainColor);
        for (var timer = 0f; timer < FlightTime;)
        {
            timer += World.Time.Delta;
            shot.Transform.Position = getShotPosition(Math.Clamp(timer / FlightTime, 0, 1));
            yield return null;
        }

        Util.DestroySceneObject(sight);
        PlayExplosion(shot, flying);
        if (IsAttackByLocalPlayer(attack))
        {
            GetAllHitBoat_Circle(target, row.DamageRange, allHitBoats, allHitShips);
            ReportHitsToServer(target);
        }
        yield return Wait.Seconds(FadeTime);
        Util.DestroySceneObject(shot);
    }

    /// <summary>Explodes a mine that this boat has run into. Other boats nearby are hit too, except the one that laid the mine.</summary>
    private IEnumerator TriggerMineTrapFlow(Vector3 minePosition, long mineOwnerBoatId)
    {
        if (FindWeaponConfig(EWeapon.Mine) is not { } row
            || CreateEffect("BubbleAcidExplosion.prefab", EffectRoot, minePosition, inWorld: true) is not { } burst)
            yield break;
        PlayExplosion(burst, burst.Find("Mine"));
        if (IsSelfController)
        {
            GetAllHitBoat_Circle(minePosition, row.DamageRange, allHitBoats, allHitShips);
            allHitBoats.RemoveAll(boat => boat.ID == mineOwnerBoatId);
            if (!allHitBoats.Contains(this)) allHitBoats.Add(this);
            ReportHitsToServer(minePosition);
        }
        yield return Wait.Seconds(FadeTime);
        Util.DestroySceneObject(burst);
    }

    private IEnumerator DeathFlow()
    {
        IsDeath = true;
        var (place, rotation) = (Transform.Position, Transform.Rotation);
        ExitHitRotateState();
        body.IsKinematic = true;
        var tilted = rotation * Angle.ToRotation(50, 0, 0);
        for (var timer = 0f; timer < SinkTime;)
        {
            timer += World.Time.Delta;
            var share = Math.Clamp(timer / SinkTime, 0, 1);
            Transform.Rotation = Quaternion.Lerp(rotation, tilted, share);
            Transform.Position = Vector3.Lerp(place, place + SinkOffset, share);
            yield return null;
        }
        if (IsSelfController) RequestTripEnd();
    }

    /// <summary>Colours a mine or a shell like its boat. The glow is weak, because a strong one would hide the object's shape.</summary>
    internal static void Tint(SceneObject? thing, Color color)
    {
        if (thing?.Get<Model>() is not { } model) return;
        model.Color = color;
        model.Glow = new Color(0.3f, 0.3f, 0.3f) * color;
    }

    private static void PlayExplosion(SceneObject explosion, SceneObject? shellToHide)
    {
        if (shellToHide is not null) shellToHide.IsActive = false;
        explosion.GetBelow<Particles>()?.Play();
        PlaySound(explosion);
    }

    /// <summary>
    /// Reports which boats and ships a shot has hit. The server also needs an empty report, because a mine that misses stays in the water.
    /// </summary>
    private void ReportHitsToServer(Vector3 hitPosition)
    {
        allHitBoatIds.Clear();
        allHitBoatIds.AddRange(allHitBoats.Select(boat => boat.ID));
        allHitShipIds.Clear();
        allHitShipIds.AddRange(allHitShips.Select(ship => ship.Uid));
        GameService.Instance.UploadBoatAttackResult(allHitBoatIds, allHitShipIds, hitPosition);
    }
}
