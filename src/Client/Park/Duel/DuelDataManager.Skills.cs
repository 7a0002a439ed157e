namespace Client;

/// <summary>Shows the effects of the seven skills that players can use in a duel. All times are in seconds.</summary>
public sealed partial class DuelDataManager
{
    public const int CollectID = 1;
    public const int ShieldID = 2;
    public const int ClownBulletID = 3;
    public const int ReboundID = 4;
    public const int PowerBulletID = 5;
    public const int RecoverID = 6;
    public const int CannonID = 7;

    private const float DuelEffectHeight = 1.5f;
    private const float DuelEffectFront = 1.5f;
    private const float Flight = 0.5f;
    private const float Arc = 3;

    private const string ClownBulletPrefab = "Assets/Art_Demo/Environment/PK/Prefabs/ClownBullet.prefab";
    private const string ClownExplosionPrefab = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/ExplosionFireballBlue.Prefab";
    private const string PowerBulletPrefab = "Assets/Art_Demo/Environment/PK/Prefabs/CyclopiaMonster.prefab";
    private const string PowerExplosionPrefab = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/ExplosionFireballBlue2.Prefab";
    private const string ShellBulletPrefab = "Assets/Art_Demo/Environment/PK/Prefabs/Shell.prefab";
    private const string ShellHitPlayerExplosionPrefab = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/NukeVerticalExplosionPink.Prefab";
    private const string ShellHitShieldExplosionPrefab = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/ExplosionRoundPink.Prefab";

    private static readonly Vector3 Shoulder = new(0, DuelEffectHeight, 0);

    public void PlayShieldEffect(Vector3 position, Vector3 forward, float duration)
    {
        if (ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Environment/PK/Effects/Prefabs/Shield.Prefab") is not { } shield)
            return;
        shield.Transform.Position = position + forward * DuelEffectFront + Shoulder;
        shield.Transform.Rotation = Angle.Look(forward);
        After(duration, () => Util.DestroySceneObject(shield));
    }

    private static Vector3 InFrontOf(Player player) => player.Transform.Position + player.Transform.Forward * DuelEffectFront;

    private static void Animate(Player player, string trigger, float at = 0)
    {
        if (at == 0) player.PlayTriggerAnim(trigger);
        else After(at, () =>
        {
            if (player.IsAlive) player.PlayTriggerAnim(trigger);
        });
    }

    private static bool IsGuarded(DuelMove move) => move.Answer.Skill is ShieldID or ReboundID;

    /// <summary>Returns where a shot ends: in front of a target with a shield or magic hat, or otherwise at the target itself.</summary>
    private static Vector3 FindEnd(DuelMove move) =>
        IsGuarded(move) ? InFrontOf(move.Target) + Shoulder : move.Target.Transform.Position + Shoulder;

    /// <summary>Shows the skill that a player uses in a duel.</summary>
    /// <returns>How many seconds the animation takes.</returns>
    private float PlaySkill(DuelMove move)
    {
        switch (move.Record.Skill)
        {
            case CollectID: return Collect(move);
            case ShieldID: return Shield(move);
            case ClownBulletID:
                return Shoot(
                    move, "DuelPush", 1.8f, ClownBulletPrefab, ClownExplosionPrefab, InFrontOf(move.Actor) + Shoulder, FindEnd(move), 0);
            case ReboundID: return Rebound(move);
            case PowerBulletID:
                return Shoot(
                    move, "DuelThrow", 1.7f, PowerBulletPrefab, PowerExplosionPrefab, InFrontOf(move.Actor) + new Vector3(0, 2.5f, 0),
                    FindEnd(move), Arc);
            case RecoverID: return Recover(move);
            case CannonID: return FireCannon(move);
            default: return 0;
        }
    }

    private float Collect(DuelMove move)
    {
        var head = move.Actor.GetAvatarHeadObj()?.Transform.Position ?? move.Actor.Transform.Position + Shoulder;
        DuelEffectBird.Play(head, move.Actor.Transform.Forward, 1, 2, () =>
        {
            if (move.Actor.IsAlive) move.Actor.PlayTriggerAnim("DuelGain");
            ShowSkillImpact(move.IsSelfDuel, move.Record);
        });
        return 3;
    }

    private float Shield(DuelMove move)
    {
        Animate(move.Actor, "DuelProtect");
        PlayShieldEffect(move.Actor.Transform.Position, move.Actor.Transform.Forward, 3);
        return 3.5f;
    }

    private float Shoot(DuelMove move, string gesture, float at, string bullet, string explosion, Vector3 start, Vector3 end, float height)
    {
        Animate(move.Actor, "DuelDefend");
        Animate(move.Actor, gesture, at);
        DuelEffectCommonBullet.Play(start, end, Flight, bullet, explosion, 2, height, callback: () => Strike(move, !IsGuarded(move)));
        return 5;
    }

    private void Strike(DuelMove move, bool hurts)
    {
        if (hurts && move.Target.IsAlive) move.Target.PlayTriggerAnim("DuelHit");
        ShowSkillImpact(move.IsSelfDuel, move.Record);
    }

    private float FireCannon(DuelMove move)
    {
        var (place, forward) = (InFrontOf(move.Actor), move.Actor.Transform.Forward);
        DuelEffectCommonBullet.Play(
            place, place, 4, "Assets/Art_Demo/Environment/PK/Prefabs/Artillery.prefab", delay: 0.9f, forward: forward);
        var isGuarded = IsGuarded(move);
        return Shoot(
            move, "DuelPush", 1.8f, ShellBulletPrefab, isGuarded ? ShellHitShieldExplosionPrefab : ShellHitPlayerExplosionPrefab,
            place + Vector3.UnitY, isGuarded ? FindEnd(move) : move.Target.Transform.Position, Arc);
    }

    private float Recover(DuelMove move)
    {
        Animate(move.Actor, "DuelRecovery");
        var place = move.Actor.Transform.Position;
        DuelEffectCommonBullet.Play(
            place, place, 2, "Assets/Art_Demo/Environment/PK/Prefabs/Inflator.prefab", forward: move.Actor.Transform.Forward,
            callback: () => ShowSkillImpact(move.IsSelfDuel, move.Record));
        return 3;
    }

    private float Rebound(DuelMove move)
    {
        Animate(move.Actor, "DuelDefend");
        var place = InFrontOf(move.Actor) + Shoulder;
        var standing = DuelEffectCommonBullet.Play(
            place, place, 4.5f, "Assets/Art_Demo/Environment/PK/Prefabs/MagicHat.prefab", forward: move.Actor.Transform.Forward);
        (string Bullet, string Explosion)? returned = move.Answer.Skill switch
        {
            ClownBulletID => (ClownBulletPrefab, ClownExplosionPrefab),
            PowerBulletID => (PowerBulletPrefab, PowerExplosionPrefab),
            CannonID => (ShellBulletPrefab, ShellHitShieldExplosionPrefab),
            _ => null,
        };
        if (returned is not { } shot)
        {
            After(4.5f, () =>
            {
                if (move.Actor.IsAlive) move.Actor.ForcePlayAnim("Movement", 0, 0);
            });
            return 6;
        }
        DuelEffectCommonBullet.Play(
            place, move.Target.Transform.Position + Shoulder, Flight, shot.Bullet, shot.Explosion, 3.5f,
            callback: () => Strike(move, true));
        if (standing?.Object.GetBelow<DuelEffectMagicHat>(inactiveToo: true) is not { } hat) return 6;
        After(2.5f, hat.PlayHatDefend);
        After(3, () =>
        {
            if (move.Actor.IsAlive) move.Actor.PlayTriggerAnim("DuelPush");
            hat.PlayHatRebound();
        });
        return 6;
    }
}
