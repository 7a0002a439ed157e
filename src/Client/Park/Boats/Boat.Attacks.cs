using System.Collections;
using DefProto;
using Color = Engine.Color;
using EWeapon = DefProto.BoatDef.Types.EWeapon;
using Transform = Engine.Transform;

namespace Client;

/// <summary>Shots, mines and sinking, as everybody sees them. Only who fired measures what was hit.</summary>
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
    private static readonly Vector3 SinkWay = new(0, -3, 0);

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

    /// <summary>Whoever steers the boat picks up what it runs over.</summary>
    void ITriggerListener.OnTriggerEnter(Collider other)
    {
        if (!IsSelfController || other.Object.GetBelow<PickableProp>() is not { } prop) return;
        var pickTime = TimeUtil.GetServerTimeStampToMilliseconds();
        GameService.Instance.BoatPickupProp(
            prop.Uid, null, (code, message) => prop.After(ReportDelay, () => prop.ReportInfoMsg(code, message, pickTime)));
    }

    private static TableBoat_Weapon? FindWeapon(EWeapon weapon) => DoubleBoatController.GetWeaponConfig(weapon);

    private static Vector3 ReadTarget(BoatEvent.Types.AttackParam attack) =>
        attack.Transform?.Position;

    private static void PlaySound(SceneObject effect) => effect.GetBelow<SoundSource>()?.Play();

    private bool Measures(BoatEvent.Types.AttackParam attack) => IsSelfBoat && attack.AttackerUid == OwnUid;

    private IEnumerator ThrowerAttackFlow(BoatEvent.Types.AttackParam attack)
    {
        if (FindWeapon(attack.Weapon) is not { } row || Put("Parent.prefab", WeaponTrans.Object, default) is not { } flame) yield break;
        PlaySound(flame);
        yield return Wait.Seconds(FlameWait);

        if (Measures(attack))
        {
            var mouth = WeaponTrans.Position with { Y = Transform.Position.Y + 1 };
            GetAllHitBoat_Fan(mouth, flame.Transform.Forward, FanAngle, row.DamageRange, allHitBoats, allHitShips, FanRays);
            Report(default);
        }
        yield return Wait.Seconds(FlameTime);

        flame.GetBelow<Particles>()?.Stop();
        flame.GetBelow<SoundSource>()?.Stop();
        yield return Wait.Seconds(FlameEnd);
        Util.DestroySceneObject(flame);
    }

    private IEnumerator MineAttack(BoatEvent.Types.AttackParam attack)
    {
        var (start, target) = (WeaponTrans.Position, ReadTarget(attack));
        var middle = start + (target - start) * 0.7f + new Vector3(0, MineHeight, 0);
        return Shoot(attack, "BubbleAcidExplosion.prefab", "Mine", target, share => Util.GetCurvePos(start, middle, target, share));
    }

    private IEnumerator CannonAttack(BoatEvent.Types.AttackParam attack)
    {
        var target = ReadTarget(attack);
        var start = target + new Vector3(0, ShellHeight, 0);
        return Shoot(attack, "GroundSlamGreen.prefab", "Mine2", target, share => Vector3.Lerp(start, target, share));
    }

    /// <summary>Brings a shot to its target, where it bursts.</summary>
    /// <param name="shell">The part of the effect that flies, and is gone after the burst.</param>
    private IEnumerator Shoot(BoatEvent.Types.AttackParam attack, string effect, string shell, Vector3 target, Func<float, Vector3> way)
    {
        if (FindWeapon(attack.Weapon) is not { } row || Put(effect, EffectRoot, way(0), inWorld: true) is not { } shot) yield break;
        var sight = Put("FrontSight.prefab", EffectRoot, target, inWorld: true);
        var flying = shot.Find(shell);
        Tint(flying, BoatMainColor);
        for (var timer = 0f; timer < FlightTime;)
        {
            timer += World.Time.Delta;
            shot.Transform.Position = way(Math.Clamp(timer / FlightTime, 0, 1));
            yield return null;
        }

        Util.DestroySceneObject(sight);
        Explode(shot, flying);
        if (Measures(attack))
        {
            GetAllHitBoat_Circle(target, row.DamageRange, allHitBoats, allHitShips);
            Report(target);
        }
        yield return Wait.Seconds(FadeTime);
        Util.DestroySceneObject(shot);
    }

    /// <summary>The boat has run over a mine: that hits everybody near but who laid it.</summary>
    private IEnumerator TriggerMineTrapFlow(Vector3 place, long fromBoat)
    {
        if (FindWeapon(EWeapon.Mine) is not { } row || Put("BubbleAcidExplosion.prefab", EffectRoot, place, inWorld: true) is not { } burst)
            yield break;
        Explode(burst, burst.Find("Mine"));
        if (IsSelfController)
        {
            GetAllHitBoat_Circle(place, row.DamageRange, allHitBoats, allHitShips);
            allHitBoats.RemoveAll(boat => boat.ID == fromBoat);
            if (!allHitBoats.Contains(this)) allHitBoats.Add(this);
            Report(place);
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
            Transform.Position = Vector3.Lerp(place, place + SinkWay, share);
            yield return null;
        }
        if (IsSelfController) AskToExit();
    }

    /// <summary>
    /// Gives a mine or a shell the colour of a boat. It shines a little: at full strength light colours would lose their
    /// shape.
    /// </summary>
    internal static void Tint(SceneObject? thing, Color color)
    {
        if (thing?.Get<Model>() is not { } model) return;
        model.Color = color;
        model.Glow = new Color(0.3f, 0.3f, 0.3f) * color;
    }

    private static void Explode(SceneObject effect, SceneObject? shell)
    {
        if (shell is not null) shell.IsActive = false;
        effect.GetBelow<Particles>()?.Play();
        PlaySound(effect);
    }

    /// <summary>Tells the server what was hit, even if that is nothing.</summary>
    private void Report(Vector3 target)
    {
        allHitBoatIds.Clear();
        allHitBoatIds.AddRange(allHitBoats.Select(boat => boat.ID));
        allHitShipIds.Clear();
        allHitShipIds.AddRange(allHitShips.Select(ship => ship.Uid));
        GameService.Instance.UploadBoatAttackResult(allHitBoatIds, allHitShipIds, target);
    }
}
