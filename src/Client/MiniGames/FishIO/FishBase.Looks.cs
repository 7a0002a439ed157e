/*
 * Builds a fish from separately loaded parts: the model supplies the attachment points, and the
 * weapon, crown, trail and effects hang from them. A new model therefore means that the crown and
 * weapon must be made again, while a new weapon leaves the model alone. Colliders on the model and
 * weapon report touches to the contact handlers. On death, the models below the fish fade until
 * the whole object is destroyed.
 */
using Fish = DefProto.FishIO.Types.Fish;

namespace Client;

/// <summary>Shows a fish's model, weapon and crown, and fades the fish out when it dies.</summary>
public abstract partial class FishBase
{
    private const float deathAnimDuration = 1;
    private const int BestRanks = 3;
    private const string Folder = "Assets/Art_MiniGame/Content/FishIO/";

    private readonly List<SceneObject> headPoints = [];
    private readonly Dictionary<int, SceneObject> headGoDict = [];
    private SceneObject? fishModel;
    private SceneObject? weaponPoint;
    private SceneObject? weaponGo;
    private SceneObject? trailGo;
    private SceneObject? effectPoint;
    private SceneObject? crownPoint;
    private SceneObject? crownGo;
    private Animator? tail;
    private int currentRank;
    /// <summary>
    /// True while the fish faces right. It outlives the model, so that a replacement starts with
    /// the correct side up.
    /// </summary>
    private bool isFlip;
    private bool isDeathAnim;
    private float deathAnimTimer;
    private List<Model> allRenders = [];

    /// <summary>Keeps the fish's belly at the bottom, whichever way the fish swims.</summary>
    private protected virtual void UpdateFlip() => Flip(Transform.Angles.Z is > 90 and < 270);

    /// <summary>
    /// Returns null for a missing path, parent or asset, so callers can pass on failed lookups
    /// unchecked.
    /// </summary>
    private static SceneObject? LoadFishPart(string? path, SceneObject? parent) =>
        string.IsNullOrEmpty(path) || parent is null
            ? null : ResourceManager.Instance.LoadWithAssetPath<Template>(path)?.CreateObject(parent);

    private void UpdateFishModel(Fish data)
    {
        // The old attachment points belong to the destroyed model, so forget them all before
        // loading the new one.
        fishModel?.Destroy();
        (fishModel, weaponPoint, trailGo, effectPoint, crownPoint, crownGo, tail) = (null, null, null, null, null, null, null);
        (fishData.FishType, fishData.FishScale) = (data.FishType, data.FishScale);
        if (LoadFishPart(TableManager.Instance.GetFishIO_FishByID(data.FishType)?.Prefab, Object) is { } made)
        {
            fishModel = made;
            made.Transform.LocalScale = new Vector3(data.FishScale);
            made.Transform.LocalRotation = GetModelRotation(isFlip);
            made.Add<CollideDetect>().RegisterEvent(HandleBodyCollide);
            weaponPoint = made.FindBelow("WeaponPoint");
            effectPoint = made.FindBelow("BlisterPoint");
            crownPoint = made.FindBelow("CrownPoint");
            tail = made.GetBelow<Animator>();
            trailGo = LoadFishPart(Folder + "Effects/Blister.prefab", made.FindBelow("Trailing"));
            // The trail stays hidden until MoveByLocal first moves the fish.
            trailGo?.IsActive = false;
        }
        // Crown and weapon come last because they need the points found above.
        ShowCrown(subGame.GetPlayerRank(fishData.PlayerId));
        UpdateWeaponModel(data);
    }

    private void UpdateWeaponModel(Fish data)
    {
        weaponGo?.Destroy();
        weaponGo = null;
        if (!weaponPoint.IsAlive()) return;
        (fishData.WeaponType, fishData.WeaponLevel) = (data.WeaponType, data.WeaponLevel);
        var row = TableManager.Instance.GetFishIO_Weapon(
            weapon => weapon.WeaponType == data.WeaponType && weapon.Level == data.WeaponLevel);
        weaponGo = LoadFishPart(row?.Prefab, weaponPoint);
        if (weaponGo is null) return;
        weaponGo.Add<CollideDetect>().RegisterEvent(HandleWeaponCollide);
        // Slots are numbered from 1 without gaps: the search stops at the first missing name, so
        // FishHead1, FishHead2 and FishHead4 give two slots.
        headPoints.Clear();
        while (weaponGo.FindBelow($"FishHead{headPoints.Count + 1}") is { } slot) headPoints.Add(slot);
        // The old weapon showed the heads of killed fish as trophies. Remove them with the weapon.
        foreach (var head in headGoDict.Values) Util.DestroySceneObject(head);
        headGoDict.Clear();
    }

    /// <summary>
    /// Compares the shown heads with the new list slot by slot and reloads only those that differ.
    /// The ids are fish types from the table, not ids of fish in the arena.
    /// </summary>
    private void UpdateWeaponHeads(Fish data)
    {
        var (shownIds, newIds) = (fishData.HeadOnWeaponFishIds, data.FishHeadOnWeapon);
        // The longer list sets the range, so that surplus heads go too: with three shown and one
        // new, slots 1 and 2 are emptied.
        for (var i = 0; i < Math.Max(shownIds.Count, newIds.Count); i++)
        {
            // An equal id isn't enough, because UpdateWeaponModel may have destroyed the head
            // along with the old weapon.
            if (i < shownIds.Count && i < newIds.Count && shownIds[i] == newIds[i] && headGoDict.GetValueOrDefault(i).IsAlive()) continue;
            if (headGoDict.Remove(i, out var old)) Util.DestroySceneObject(old);
            if (i < newIds.Count
                && i < headPoints.Count
                && LoadFishPart(TableManager.Instance.GetFishIO_FishByID(newIds[i])?.HeadPrefab, headPoints[i]) is { } head)
                headGoDict[i] = head;
        }
        shownIds.Clear();
        shownIds.AddRange(newIds);
    }

    private void UpdateRankCrown(long playerUid, int newRank)
    {
        // Ranks arrive for other players too, and an unchanged rank would only reload the same
        // crown.
        if (playerUid == fishData.PlayerId && newRank != currentRank) ShowCrown(newRank);
    }

    private void ShowCrown(int rank)
    {
        crownGo?.Destroy();
        // Ranks 1 to 3 have a crown each. Others, such as 0 or 4, leave the fish without one.
        crownGo = rank is > 0 and <= BestRanks ? LoadFishPart($"{Folder}Prefabs/Crown{rank}.prefab", crownPoint) : null;
        crownGo?.Transform.LocalRotation = GetCrownRotation(isFlip);
        currentRank = rank;
    }

    /// <summary>
    /// Does nothing if the side is unchanged. Swimming right means a rotation of 180 degrees, which
    /// lies within the range that UpdateFlip tests, so the model is turned over.
    /// </summary>
    private void Flip(bool swimsRight)
    {
        if (swimsRight == isFlip) return;
        isFlip = swimsRight;
        if (fishModel.IsAlive()) fishModel.Transform.LocalRotation = GetModelRotation(swimsRight);
        if (crownGo.IsAlive()) crownGo.Transform.LocalRotation = GetCrownRotation(swimsRight);
    }

    private static Quaternion GetModelRotation(bool swimsRight) => swimsRight ? Angle.ToRotation(180, 0, 0) : Quaternion.Identity;

    /// <summary>Returns the rotation at which players see the front of a fish's crown.</summary>
    private static Quaternion GetCrownRotation(bool swimsRight) => swimsRight ? Angle.YawToRotation(180) : Quaternion.Identity;

    /// <summary>
    /// The tail beats at 0.6 when the speed is zero and at 1.6 at a maximum speed of 1 or more. The
    /// lower limit of 1 prevents division by zero.
    /// </summary>
    private void UpdateTailAnimationSpeed() => tail?.Speed = 0.6f + fishData.CurrentSpeed / Math.Max(fishData.MaxSpeed, 1);

    private void BeginFadeOut()
    {
        (deathAnimTimer, isDeathAnim) = (0, true);
        // Collected once, so parts added later don't fade.
        allRenders = Object.GetAllBelow<Model>();
    }

    private void DeathAnimUpdate()
    {
        if (!isDeathAnim) return;
        deathAnimTimer += World.Time.Delta;
        if (deathAnimTimer >= deathAnimDuration)
        {
            Object.Destroy();
            return;
        }
        // Opacity falls evenly: after 0.25 of 1 second, alpha is 0.75. Parts may vanish during the
        // fade, hence the check.
        foreach (var shown in allRenders)
            if (shown.IsAlive()) shown.Color = shown.Color.WithAlpha(1 - Math.Clamp(deathAnimTimer / deathAnimDuration, 0, 1));
    }
}
