/*
 * Fills the match screen with copies of hidden template objects. Callers add and remove name tags
 * and arrows, which UpdateNamesAndArrows moves after each frame. Ranking rows and kill notices
 * come from events that OnCreate subscribes to. Rows are reused from push to push until
 * OnGameStart destroys them, while a kill notice destroys itself when its time is up.
 */
using DefProto;

namespace Client;

/// <summary>Shows the ranking of the teams, messages about eaten fish, and a name and arrow for each fish.</summary>
public sealed partial class UIFishIOMain
{
    private const long Boss = -1;
    private const int NameLength = 10;
    private const float NoticeTime = 5;

    private readonly List<UIFishIORankItem> rankItems = [];
    private readonly List<UIFishTip> fishTips = [];
    private readonly List<UIFishIndicator> fishIndicators = [];

    public UIFishIORankItem RankItemPrefab;
    public UIFishKillNotice KillNoticePrefab;
    public UIFishTip FishTipPrefab;
    public UIFishIndicator FishIndictorPrefab;

    public UIFishTip AddFishTip(FishBase fish)
    {
        var tip = CreateCopy(FishTipPrefab);
        tip.Init(fish);
        fishTips.Add(tip);
        return tip;
    }

    public void RemoveFishTip(UIFishTip tip)
    {
        fishTips.Remove(tip);
        Util.DestroySceneObject(tip);
    }

    public UIFishIndicator AddFishIndicator(FishBase fish)
    {
        var indicator = CreateCopy(FishIndictorPrefab);
        indicator.Init(fish);
        fishIndicators.Add(indicator);
        return indicator;
    }

    public void RemoveFishIndicator(UIFishIndicator indicator)
    {
        fishIndicators.Remove(indicator);
        Util.DestroySceneObject(indicator);
    }

    /// <summary>
    /// The copy shares the template's parent and must be switched on, because OnCreate hides the
    /// templates.
    /// </summary>
    private static T CreateCopy<T>(T template) where T : Component
    {
        var made = template.Object.CopyTo(template.Object.Parent);
        made.IsActive = true;
        return made.Get<T>()!;
    }

    private static string GetShortPlayerName(long uid) =>
        uid == Boss ? "boss"
            : subGame?.GetPlayerDataByUid(uid) is { } player ? Util.GetAbbreviationName(player.Nickname, NameLength)
            : "???";

    private void UpdateNamesAndArrows()
    {
        // Without a main camera, tags and arrows stay where the last frame left them.
        if (World.Visuals.MainCamera is not { } camera) return;
        foreach (var tip in fishTips) tip.MoveAboveFish(camera);
        foreach (var indicator in fishIndicators) indicator.PointToFish(camera);
    }

    private void OnRankDataPush(SCFishIORankPush push)
    {
        while (rankItems.Count < push.Ranks.Count) rankItems.Add(CreateCopy(RankItemPrefab));
        // The index starts at 0 but SetInfo counts from 1, so the first team gets rank 1.
        foreach (var (index, rank) in push.Ranks.Index()) rankItems[index].SetInfo(index + 1, rank);
    }

    private void OnKillEvent(long killerUid, long victimUid)
    {
        // A uid of 0 on either side gives no notice. The boss has -1 and passes.
        if (killerUid == 0 || victimUid == 0) return;
        var notice = CreateCopy(KillNoticePrefab);
        notice.Play(GetShortPlayerName(killerUid), GetShortPlayerName(victimUid), NoticeTime);
        // Puts the newest notice first among its siblings.
        notice.Object.ChildIndex = 0;
    }
}
