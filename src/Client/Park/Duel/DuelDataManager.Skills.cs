/*
 * Turns the skill that each duellist chose into animations, bullets and props. ShowRound calls
 * ShowSkill once for each player with a DuelMove, which holds the actor, the target and both
 * records, and waits for the longer of the two returned times. The effects themselves run on
 * through delays and callbacks, so a returned time has to cover them. Damage isn't calculated
 * here: callbacks pass the balloon changes from the record to ShowSkillImpact.
 */
namespace Client;

/// <summary>Shows the effects of the seven skills that players can use in a duel. All times are in seconds.</summary>
public sealed partial class DuelDataManager
{
    /// <summary>
    /// These IDs are compared with the Skill values in the records of a duel push, so they must
    /// match what the server sends.
    /// </summary>
    public const int CollectID = 1;
    public const int ShieldID = 2;
    public const int ClownBulletID = 3;
    public const int ReboundID = 4;
    public const int PowerBulletID = 5;
    public const int RecoverID = 6;
    public const int CannonID = 7;

    private const float DuelEffectHeight = 1.5f;
    private const float DuelEffectFront = 1.5f;
    private const float ShotTime = 0.5f;
    private const float ShotArcHeight = 3;

    private const string ClownBulletPrefab = "Assets/Art_Demo/Environment/PK/Prefabs/ClownBullet.prefab";
    private const string ClownExplosionPrefab = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/ExplosionFireballBlue.Prefab";
    private const string PowerBulletPrefab = "Assets/Art_Demo/Environment/PK/Prefabs/CyclopiaMonster.prefab";
    private const string PowerExplosionPrefab = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/ExplosionFireballBlue2.Prefab";
    private const string ShellBulletPrefab = "Assets/Art_Demo/Environment/PK/Prefabs/Shell.prefab";
    private const string ShellHitPlayerExplosionPrefab = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/NukeVerticalExplosionPink.Prefab";
    private const string ShellHitShieldExplosionPrefab = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/ExplosionRoundPink.Prefab";

    private static readonly Vector3 ShoulderOffset = new(0, DuelEffectHeight, 0);

    public void PlayShieldEffect(Vector3 position, Vector3 forward, float duration)
    {
        if (ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Environment/PK/Effects/Prefabs/Shield.Prefab") is not { } shield)
            return;
        shield.Transform.Position = position + forward * DuelEffectFront + ShoulderOffset;
        shield.Transform.Rotation = Angle.Look(forward);
        RunAfter(duration, () => Util.DestroySceneObject(shield));
    }

    private static Vector3 GetPositionInFront(Player player) => player.Transform.Position + player.Transform.Forward * DuelEffectFront;

    private static void PlayAnimation(Player player, string trigger, float delay = 0)
    {
        // A delayed trigger checks the player again, because they may have left the scene during
        // the wait.
        if (delay == 0) player.PlayTriggerAnim(trigger);
        else RunAfter(delay, () =>
        {
            if (player.IsAlive) player.PlayTriggerAnim(trigger);
        });
    }

    /// <summary>
    /// The guard depends on what the target chose in the same round, not on whether a shield object
    /// exists in the scene.
    /// </summary>
    private static bool IsTargetGuarded(DuelMove move) => move.TargetRecord.Skill is ShieldID or ReboundID;

    /// <summary>Returns where a shot ends. Targets with a shield or magic hat stop it in front of them.</summary>
    private static Vector3 GetShotEnd(DuelMove move) =>
        IsTargetGuarded(move) ? GetPositionInFront(move.Target) + ShoulderOffset : move.Target.Transform.Position + ShoulderOffset;

    /// <summary>Shows the skill that a player uses in a duel. Returns the length of the animation, in seconds.</summary>
    private float ShowSkill(DuelMove move)
    {
        // An unknown or missing skill returns 0, and ShowRound then falls back on its minimum of 2
        // seconds. A shield (3.5) against a clown bullet (5) makes a round of 5 seconds.
        switch (move.ActorRecord.Skill)
        {
            case CollectID: return ShowCoinSkill(move);
            case ShieldID: return Shield(move);
            case ClownBulletID:
                return Shoot(
                    move, "DuelPush", 1.8f, ClownBulletPrefab, ClownExplosionPrefab, GetPositionInFront(move.Actor) + ShoulderOffset,
                    GetShotEnd(move), 0);
            case ReboundID: return Rebound(move);
            // The throw starts at a height of 2.5 instead of 1.5 and flies in an arc, while the
            // clown bullet has an arc height of 0.
            case PowerBulletID:
                return Shoot(
                    move, "DuelThrow", 1.7f, PowerBulletPrefab, PowerExplosionPrefab,
                    GetPositionInFront(move.Actor) + new Vector3(0, 2.5f, 0),
                    GetShotEnd(move), ShotArcHeight);
            case RecoverID: return ShowRecoverySkill(move);
            case CannonID: return ShowCannonSkill(move);
            default: return 0;
        }
    }

    private float ShowCoinSkill(DuelMove move)
    {
        // The offset belongs only to the fallback, because + binds more tightly than ??. A head
        // object gives its own position unchanged.
        var head = move.Actor.GetAvatarHeadObj()?.Transform.Position ?? move.Actor.Transform.Position + ShoulderOffset;
        DuelEffectBird.Play(head, move.Actor.Transform.Forward, 1, 2, () =>
        {
            if (move.Actor.IsAlive) move.Actor.PlayTriggerAnim("DuelGain");
            ShowSkillImpact(move.IsSelfDuel, move.ActorRecord);
        });
        return 3;
    }

    private float Shield(DuelMove move)
    {
        PlayAnimation(move.Actor, "DuelProtect");
        // The shield stays for 3 seconds, longer than an opposing shot needs to arrive at about
        // 2.5.
        PlayShieldEffect(move.Actor.Transform.Position, move.Actor.Transform.Forward, 3);
        return 3.5f;
    }

    private float Shoot(
        DuelMove move, string gestureName, float gestureDelay, string bulletPath, string explosionPath, Vector3 start, Vector3 end,
        float arcHeight)
    {
        PlayAnimation(move.Actor, "DuelDefend");
        PlayAnimation(move.Actor, gestureName, gestureDelay);
        // The shot waits 2 seconds for the gesture and flies for 0.5. The hit animation is left
        // out if the target is guarded.
        DuelEffectCommonBullet.Play(
            start, end, ShotTime, bulletPath, explosionPath, 2, arcHeight, callback: () => Strike(move, !IsTargetGuarded(move)));
        return 5;
    }

    private void Strike(DuelMove move, bool isHit)
    {
        if (isHit && move.Target.IsAlive) move.Target.PlayTriggerAnim("DuelHit");
        // The impact is shown for stopped shots too, because the number comes from the record and
        // not from isHit.
        ShowSkillImpact(move.IsSelfDuel, move.ActorRecord);
    }

    private float ShowCannonSkill(DuelMove move)
    {
        var (place, forward) = (GetPositionInFront(move.Actor), move.Actor.Transform.Forward);
        DuelEffectCommonBullet.Play(
            place, place, 4, "Assets/Art_Demo/Environment/PK/Prefabs/Artillery.prefab", delay: 0.9f, forward: forward);
        // A guard changes both the explosion and the end point: a guarded target stops the shell
        // in front of them at shoulder height, while otherwise it lands at their position.
        var isGuarded = IsTargetGuarded(move);
        return Shoot(
            move, "DuelPush", 1.8f, ShellBulletPrefab, isGuarded ? ShellHitShieldExplosionPrefab : ShellHitPlayerExplosionPrefab,
            place + Vector3.UnitY, isGuarded ? GetShotEnd(move) : move.Target.Transform.Position, ShotArcHeight);
    }

    private float ShowRecoverySkill(DuelMove move)
    {
        PlayAnimation(move.Actor, "DuelRecovery");
        var place = move.Actor.Transform.Position;
        DuelEffectCommonBullet.Play(
            place, place, 2, "Assets/Art_Demo/Environment/PK/Prefabs/Inflator.prefab", forward: move.Actor.Transform.Forward,
            callback: () => ShowSkillImpact(move.IsSelfDuel, move.ActorRecord));
        return 3;
    }

    private float Rebound(DuelMove move)
    {
        PlayAnimation(move.Actor, "DuelDefend");
        var place = GetPositionInFront(move.Actor) + ShoulderOffset;
        // The hat stands for 4.5 seconds whether or not there is a shot to reflect.
        var standing = DuelEffectCommonBullet.Play(
            place, place, 4.5f, "Assets/Art_Demo/Environment/PK/Prefabs/MagicHat.prefab", forward: move.Actor.Transform.Forward);
        (string Bullet, string Explosion)? reflectedShot = move.TargetRecord.Skill switch
        {
            ClownBulletID => (ClownBulletPrefab, ClownExplosionPrefab),
            PowerBulletID => (PowerBulletPrefab, PowerExplosionPrefab),
            CannonID => (ShellBulletPrefab, ShellHitShieldExplosionPrefab),
            _ => null,
        };
        // The opponent used no shot, so the actor only returns to the movement animation when the
        // hat's time is up.
        if (reflectedShot is not { } shot)
        {
            RunAfter(4.5f, () =>
            {
                if (move.Actor.IsAlive) move.Actor.ForcePlayAnim("Movement", 0, 0);
            });
            return 6;
        }
        // The reflected shot is a hit in every case: a target whose skill is a shot can't have
        // chosen a guard in the same round.
        DuelEffectCommonBullet.Play(
            place, move.Target.Transform.Position + ShoulderOffset, ShotTime, shot.Bullet, shot.Explosion, 3.5f,
            callback: () => Strike(move, true));
        if (standing?.Object.GetBelow<DuelEffectMagicHat>(inactiveToo: true) is not { } hat) return 6;
        // The times follow the opponent's shot in Shoot, which arrives at 2 + 0.5 = 2.5 seconds.
        // The hat defends then, the actor pushes at 3, and the reflected shot leaves at 3.5.
        // Change these values together.
        RunAfter(2.5f, hat.PlayHatDefend);
        RunAfter(3, () =>
        {
            if (move.Actor.IsAlive) move.Actor.PlayTriggerAnim("DuelPush");
            hat.PlayHatRebound();
        });
        return 6;
    }
}
