using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>A singing contest: those on the stage sing, the host keeps the count.</summary>
public sealed class StageSingActivity : StageActivityBase
{
    private const string Icons = "UI/Common/Textures/";
    private const int Votes = 10;

    private readonly Dictionary<long, StageSingActivityData> singers = [];

    public override string mStageActitivyName => "我是歌手";

    /// <summary>How many votes the host has left to give.</summary>
    public int RemainingVotes { get; private set; } = Votes;

    /// <summary>Whoever has got something for their song.</summary>
    public IEnumerable<long> Judged => singers.Keys.Where(uid => Of(uid).HasAny);

    public override List<ActivityBtnInfo> GetStageActivityBtnInfos() =>
    [
        Opens("img_icon_see", UIDef.UIStageActivityModeSelect, "模式"),
        Opens("img_icon_team_details", UIDef.UIAppleContestTeamsInfo, "队伍"),
        Opens("img_icon_contest_details", UIDef.UIStageActivitySingSeat, "嘉宾席"),
        new(Icons + "img_icon_end", Finish, "结束"),
        Opens("img_icon_end", UIDef.UIStageActivitySingDetails, "排名"),
        Opens("img_icon_end", UIDef.UIStageActivityVoteSb, "投票"),
        Opens("img_icon_end", UIDef.UIStageActivityTroopFireworks, "烟花"),
        Opens("img_icon_end", UIDef.UIStageActivityTroopHandBouquet, "献花"),
    ];

    /// <summary>What a singer has got so far.</summary>
    public StageSingActivityData Of(long uid)
    {
        if (!singers.TryGetValue(uid, out var singer)) singers[uid] = singer = new StageSingActivityData();
        return singer;
    }

    /// <summary>Gives a singer one of the host's votes; false when there is none left.</summary>
    public bool Vote(long uid)
    {
        if (RemainingVotes == 0) return false;
        RemainingVotes--;
        Of(uid).CurrentVote++;
        return true;
    }

    /// <summary>The guests get up, and the host has the usual buttons again.</summary>
    private static void Finish()
    {
        GameService.Instance.ControlSinging(begins: false);
        GameManager.Instance.mainUI?.UpdateActivityBtns();
    }

    private static ActivityBtnInfo Opens(string icon, string window, string caption) =>
        new(Icons + icon, () => UIManager.Instance.OpenPopWindow(window), caption);
}
