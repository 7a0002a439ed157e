using DefProto;

namespace Client;

/// <summary>Effects that are visible on a character, for example when they are stunned or have won a prize.</summary>
public abstract partial class Player
{
    private const int Hammer = 200001;
    private const int Trail = 200002;
    private const int Glove = 200003;
    private const int Blessing = 100008;
    private const int StarsTime = 1000;

    private readonly Dictionary<string, SceneObject> effects = [];
    private int trailEffectCount;
    private int ghostCamp;
    private bool hasChallengeCup;
    private long goddessBuffValidTime;

    /// <summary>Whether the player is stunned by a hammer, and can neither move nor shake trees.</summary>
    public bool inHammerDizz { get; private set; }

    /// <summary>Whether the player is stunned by a boxing glove, and can't move.</summary>
    public bool InGloveDizz { get; private set; }

    public bool HasGoddessBuff => TimeUtil.GetServerTimeStampToMilliseconds_FromCache() < goddessBuffValidTime;

    public void SetTrailEffect(int trailPropCount)
    {
        if (trailPropCount == trailEffectCount) return;
        trailEffectCount = trailPropCount;
        var trail = ShowOrRemoveEffect(UIDef.EffectPlayerTrail, trailPropCount > 0, Object);
        if (trail?.GetBelow<Engine.Trail>() is { } line) line.Seconds = trailPropCount * 0.2f + 0.1f;
        UpdateTrailEffectPos();
    }

    /// <summary>
    /// Makes a grabbed player stagger. Otherwise, players who are standing still wouldn't notice that they had been grabbed.
    /// </summary>
    public void StaggerWhenGrabbed()
    {
        PlayTriggerAnim("DuelHit");
        var place = Transform.Position + Vector3.UnitY;
        if (ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Effects/Prefab/round_hit.prefab") is { } stars)
        {
            stars.Transform.Position = place;
            stars.DestroyAfter(StarsTime);
        }
        SoundManager.Instance.Play("hammer", range: 15, position: place, volume: 0.5f);
    }

    public void ShowHammerDizzEffect() => SetStunEffectShown(true);

    public void ShowChallengeCupEffect() => SetCupShown(true);

    public void SetGhostChaseFlag(int teamNumber, bool forceReload)
    {
        if (!forceReload && teamNumber == ghostCamp) return;
        for (var other = 1; other <= 2; other++) ShowOrRemoveEffect(GetGhostFlagPath(other), false, null);
        ghostCamp = teamNumber;
        if (teamNumber >= 1) ShowOrRemoveEffect(GetGhostFlagPath(teamNumber), true, avatarFlagContainer);
    }

    public void SetGhostState(bool isGhost)
    {
        const string Look = UIDef.EffectGhostState;
        var isNew = isGhost && !effects.ContainsKey(Look);
        ShowOrRemoveEffect(Look, isGhost, Object);
        if (isNew && isSelf) SoundManager.Instance.PlayEffectMusic("Assets/Art_Demo/Environment/Ghost/Sound/Ghost_caught.wav");
    }

    public void ShowInteractWithTree(int itemType, int amount)
    {
        if (itemType != 2 || isSelf) playerTip?.ShowItemChangeEffect(itemType, amount);
    }

    public void ShowAcceptGift(int itemType, int amount, int wormChange)
    {
        if (itemType is not (1 or 2)) return;
        playerTip?.ShowItemChangeEffect(1, itemType == 1 ? amount : -wormChange);
        playerTip?.ShowSpecialEmoji(itemType == 1 ? 5 : 7, 2000);
    }

    public void ShowScoreIncEffect() => playerTip?.ShowScoreIncEffect();

    private void UpdateTrailEffectPos()
    {
        if (effects.GetValueOrDefault(UIDef.EffectPlayerTrail) is { } trail)
            trail.Transform.LocalPosition = new Vector3(0, GetPlayerHeight() / 2, 0);
    }

    private void SetStunEffectShown(bool isShown) => ShowOrRemoveEffect(UIDef.EffectHammerDizz, isShown, avatarHeadObj);

    private void SetCupShown(bool isShown) => ShowOrRemoveEffect(UIDef.EffectChallengeCup, isShown, avatarFlagContainer);

    /// <summary>Shows an effect on a part of the character, or removes it. Returns the effect, or null if it isn't shown.</summary>
    private SceneObject? ShowOrRemoveEffect(string effectPath, bool isShown, SceneObject? parent)
    {
        var shown = effects.GetValueOrDefault(effectPath);
        // An effect disappears with the old model when the avatar changes. In that case, load it again.
        if (isShown && shown is { IsAlive: true, IsDying: false }) return shown;
        if (!isShown)
        {
            if (effects.Remove(effectPath)) Util.DestroySceneObject(shown);
            return null;
        }
        if (parent is null || ResourceManager.Instance.LoadSceneObject(effectPath) is not { } effect) return null;
        effect.SetParent(parent);
        effect.Transform.ResetLocalTransform();
        return effects[effectPath] = effect;
    }

    private static string GetGhostFlagPath(int teamNumber) => UIDef.EffectGhostFlag.Replace("{camp}", teamNumber.ToString());

    /// <summary>Updates the effects of props on the player, such as hammers, and removes those that have expired.</summary>
    private void UpdateEffects()
    {
        var (hammers, trails, gloves, blessed) = (0, 0, 0, 0L);
        hasChallengeCup = false;
        if (playerData.props.Count > 0)
        {
            var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
            var cup = TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.ParkMazePrizePropsID;
            foreach (var prop in playerData.props)
            {
                if (prop.Deadline <= now) continue;
                if (prop.PropsId == Hammer) hammers++;
                else if (prop.PropsId == Trail) trails++;
                else if (prop.PropsId == cup) hasChallengeCup = true;
                else if (prop.PropsId == Glove) gloves++;
                else if (prop.PropsId == Blessing) blessed = prop.Deadline;
            }
        }
        SetTrailEffect(trails);
        inHammerDizz = hammers > 0;
        InGloveDizz = gloves > 0;
        if (!inHammerDizz && !InGloveDizz) SetStunEffectShown(false);
        SetCupShown(hasChallengeCup);
        var wasBlessed = HasGoddessBuff;
        goddessBuffValidTime = blessed;
        if (isSelf && !wasBlessed && HasGoddessBuff) EventDispatcher.Instance.DispatchEvent(EventType.ParkourGainGoddessBuff);
        ShowOrRemoveEffect("Assets/Art_Demo/Environment/Parkour/Effects/HealCurse.prefab", HasGoddessBuff, avatarFootObj);
    }
}
