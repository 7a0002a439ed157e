/*
 * Turns the server's updates into what a boat shows and does. UpdateBoatData ends the trip when
 * the crew isn't complete, boards a new crew, stores the pose, and then applies weapon, health,
 * level and buffs in that order. The first three are compared with boatData and act only on a
 * change, while the buffs are worked out afresh from the list in each update. Effects for the
 * shield and the speed boost stay attached until an update arrives without their buff.
 */
using DefProto;
using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Client;

/// <summary>Applies the server's updates to a boat: its health, upgrade level, weapon and temporary effects.</summary>
public sealed partial class Boat
{
    private const string Effects = "Assets/Art_Demo/Environment/Boat/Effect/Prefabs/";
    /// <summary>
    /// Compared with the Type of a buff's table row, not with the buff's own ID. The same holds for
    /// HitRotateBuffID.
    /// </summary>
    private const int HpUpBuffID = 3;
    private const int HitRotateBuffID = 7;
    private const int EffectTime = 2000;
    private const float HintTime = 2;
    private const float UpgradeTipTime = 0.5f;
    private const float WeaponHideDelay = 1;
    private const float BurstHeight = 1.5f;

    private readonly Dictionary<int, TableBoat_Buffer> bufferConfigsCache = [];
    private SceneObject? currentBoatModel;
    private SceneObject? shieldBuffEffectObj;
    private SceneObject? dashBuffEffectObj;

    /// <summary>The balloons that show the boat's health. Each hit bursts one.</summary>
    public SceneObject[] HpObjs = [];

    /// <summary>The boat's models, one for each upgrade level.</summary>
    public SceneObject[] BoatModels = [];

    public BoatWeapon[] Weapons { get; private set; } = [];

    /// <summary>Applies an update from the server. A boat without exactly two players counts as empty.</summary>
    public void UpdateBoatData(DefProto.Boat update)
    {
        if (update.Players.Count != 2)
        {
            if (IsBoating) DisembarkCrew();
            return;
        }
        // Read before Board runs, because the steps below treat the first update of a trip
        // differently: it puts the boat straight in its place and sets the level without the
        // upgrade effect.
        var boards = !IsBoating;
        if (boards) Board(update);
        boatData.LeaderPlayerUid = update.LeaderPlayerUid;
        // The client that steers the boat skips the server's pose, which would otherwise overwrite
        // its own movement.
        if (!IsSelfController && update.Transform is { Position: { } place } pose)
        {
            (boatData.Pos, boatData.Rot, boatData.Speed) = (place, Angle.YawToRotation(pose.Rotation), pose.Speed);
            if (boards && boatData.HasPosition)
            {
                (Transform.Position, Transform.Rotation) = (place, boatData.Rot);
                remoteMotion.Begin(place);
            }
            remoteMotion.ApplyUpdate(place, pose.Rotation, pose.Speed, verticalSpeed: 0);
        }
        // An update without a base state changes just the crew and pose. Health, level, weapon and
        // buffs stay as they were.
        if (update.Base is not { } state) return;
        ApplyWeapon(state.Weapon);
        ApplyHp(state.Hp);
        ApplyLevel(state.Lv, !boards);
        ApplyBuffs(state.Buffers);
    }

    /// <summary>
    /// Balloon i is visible while i is less than the health. When health drops from 3 to 1,
    /// balloons 1 and 2 burst and vanish, and balloon 0 stays. Regained health shows balloons again
    /// without an effect.
    /// </summary>
    public void OnHpChange(int currentHp, bool withEffect)
    {
        for (var i = 0; i < HpObjs.Length; i++)
        {
            var balloon = HpObjs[i];
            // Must come before IsActive is set, since a balloon bursts only if it was still
            // visible.
            if (i >= currentHp && balloon.IsActive && withEffect) Burst(balloon, i);
            balloon.IsActive = i < currentHp;
        }
    }

    public void OnLevelChange(int currentLevel, bool withUpgradeFX)
    {
        // Levels count from 1 and models from 0. With three models, level 2 gives index 1, level 5
        // is held at 2, and level 0 at 0. Without models the index is 0, and the length check
        // below skips the rest.
        var index = Math.Clamp(currentLevel - 1, 0, Math.Max(BoatModels.Length - 1, 0));
        for (var i = 0; i < BoatModels.Length; i++) BoatModels[i].IsActive = i == index;
        if (index < BoatModels.Length)
        {
            currentBoatModel = BoatModels[index];
            // Each model has its own engines, so the animators are looked up again whenever the
            // model changes. A model without this part gives an empty list.
            leftEngineAnim = [.. currentBoatModel.Find("LeftEngine")?.GetAllBelow<Animator>() ?? []];
            rightEngineAnim = [.. currentBoatModel.Find("RightEngine")?.GetAllBelow<Animator>() ?? []];
        }
        if (!withUpgradeFX) return;
        // Level 1 shows the first tip. A level beyond the list shows no text, but the effect below
        // still plays.
        if (IsSelfBoat
            && TableManager.Instance.GetBoat_ConfigByID(1)?.UpgradeTips is { } tips
            && currentLevel >= 1
            && currentLevel <= tips.Length)
            Util.ShowFlyText(tips[currentLevel - 1], UpgradeTipTime);
        ShowTemporaryEffect("Sun_Shines_02.prefab", new Vector3(0, 1, 0));
    }

    /// <summary>
    /// Hides the other weapons without delay, so that two kinds aren't visible together. Show also
    /// cancels a delayed hide that is still pending.
    /// </summary>
    public void ShowWeapon(EWeapon weaponType)
    {
        foreach (var weapon in Weapons)
            if (weapon.WeaponType == weaponType) weapon.Show();
            else weapon.Hide(0);
    }

    public void HideWeapon(float delay)
    {
        foreach (var weapon in Weapons) weapon.Hide(delay);
    }

    public TableBoat_Buffer? GetBufferConfig(int buffId)
    {
        // Only rows that were found are cached. An unknown ID returns null and is looked up again
        // next time.
        if (!bufferConfigsCache.TryGetValue(buffId, out var row) && TableManager.Instance.GetBoat_BufferByID(buffId) is { } found)
            bufferConfigsCache.Add(buffId, row = found);
        return row;
    }

    private void ApplyWeapon(EWeapon weapon)
    {
        if (weapon == boatData.weapon) return;
        // Stored before the event goes out, because the range marker reads the weapon from
        // boatData.
        boatData.weapon = weapon;
        if (IsSelfBoat) EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatWeaponChange, weapon);
        if (weapon != EWeapon.NoneWeapon) ShowWeapon(weapon);
        else HideWeapon(WeaponHideDelay);
    }

    private void ApplyHp(int newHp)
    {
        if (newHp != boatData.Hp)
        {
            boatData.Hp = newHp;
            OnHpChange(newHp, true);
            if (IsSelfBoat) EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatHpChange, newHp);
        }
        // Stands outside the change check because new BoatData already has 0 health: a first
        // update with 0 is no change, but must still start the sinking.
        if (newHp < 1 && !IsDeath) DeathRoutine = StartRoutine(DeathFlow());
    }

    private void ApplyLevel(int level, bool withEffect)
    {
        if (level == boatData.Level) return;
        boatData.Level = level;
        OnLevelChange(level, withEffect);
        if (IsSelfBoat) EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatLevelChange, level);
    }

    private void ApplyBuffs(IEnumerable<BoatDef.Types.Buf> buffs)
    {
        // A factor of 1 means normal speed. Speed buffs don't add up: with 1.5 followed by 0.8,
        // the last one wins and the factor is 0.8.
        var (factor, hasShield) = (1f, false);
        (long End, int Seconds)? spin = null;
        foreach (var buff in buffs)
        {
            if (GetBufferConfig(buff.Id) is not { } row) continue;
            if (row.AddSpeedFactor != 0) factor = row.AddSpeedFactor;
            hasShield |= row.AddShield != 0;
            if (row.Type == HpUpBuffID) ShowHintToCrew("船只恢复生命");
            if (row.Type == HitRotateBuffID) spin = (buff.Deadline, row.DurationTime);
        }
        // Compares with the factor of the previous update, so it must run before the new one is
        // stored. Going from 1 to 1.5 shows the hint, and staying at 1.5 doesn't.
        if (factor > 1 && factor != UpShiftFactor) ShowHintToCrew("进入加速状态");
        UpShiftFactor = factor;
        if (factor > 1) ShowDashEffect();
        else RemoveDashEffect();
        // The effect object tells whether the shield was already up, so this check must come
        // before the effect is created.
        if (hasShield && !shieldBuffEffectObj.IsAlive()) ShowHintToCrew("护盾可以抵挡一次攻击");
        if (hasShield) ShowShieldBuffEffect();
        else RemoveShieldBuffEffect();
        // While the boat is already spinning, a repeated buff changes nothing, and the first
        // deadline stays. An update without the buff ends the spin early.
        if (spin is { } hit) EnterHitRotateState(hit.End, hit.Seconds);
        else ExitHitRotateState();
    }

    private void ShowHintToCrew(string text)
    {
        if (IsSelfBoat) Util.ShowFlyText(text, HintTime);
    }

    private void ShowDashEffect() => AttachEffect(ref dashBuffEffectObj, "DashBlue.prefab");

    private void RemoveDashEffect() => RemoveEffect(ref dashBuffEffectObj);

    private void ShowShieldBuffEffect() => AttachEffect(ref shieldBuffEffectObj, "Buff_Shield.prefab");

    private void RemoveShieldBuffEffect() => RemoveEffect(ref shieldBuffEffectObj);

    private void AttachEffect(ref SceneObject? effect, string name)
    {
        // Keeps an effect that is still alive, so repeated updates don't stack copies.
        if (!effect.IsAlive()) effect = CreateEffect(name, Object, default);
    }

    private static void RemoveEffect(ref SceneObject? effect)
    {
        Util.DestroySceneObject(effect);
        effect = null;
    }

    private void Burst(SceneObject balloon, int balloonIndex)
    {
        // Uses a world position because the parent is EffectRoot, not the balloon, which
        // OnHpChange hides right afterwards.
        if (CreateEffect("BalloonBlast.prefab", EffectRoot, balloon.Transform.Position + new Vector3(0, BurstHeight, 0), inWorld: true)
            ?.Get<BalloonBlastFX>() is { } burst)
            burst.Play(balloonIndex);
    }

    private void ShowTemporaryEffect(string name, Vector3 offset)
    {
        if (CreateEffect(name, Object, offset) is not { } effect) return;
        effect.DestroyAfter(EffectTime);
    }

    /// <summary>Creates an effect under a parent object, or returns null if there is no such effect.</summary>
    /// <param name="inWorld">Whether the position is in world coordinates instead of the parent's.</param>
    private static SceneObject? CreateEffect(string name, SceneObject? parent, Vector3 position, bool inWorld = false)
    {
        if (ResourceManager.Instance.LoadSceneObject(Effects + name) is not { } effect) return null;
        // The parent must be set first, since a local position counts from it.
        effect.SetParent(parent);
        if (inWorld) effect.Transform.Position = position;
        else effect.Transform.LocalPosition = position;
        return effect;
    }
}
