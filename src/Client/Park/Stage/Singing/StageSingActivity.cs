using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>A singing contest on the stage. The contest host rewards the singers with votes, grades, fireworks and bouquets.</summary>
public sealed class StageSingActivity : StageActivityBase
{
    private const string Icons = "UI/Common/Textures/";
    private const int MaxVotes = 10;

    private readonly Dictionary<long, StageSingActivityData> singers = [];

    public override string mStageActitivyName => "我是歌手";

    /// <summary>How many votes the contest host can still give.</summary>
    public int RemainingVotes { get; private set; } = MaxVotes;

    /// <summary>The singers who have received votes, a grade, fireworks or a bouquet.</summary>
    public IEnumerable<long> RatedSingers => singers.Keys.Where(uid => GetResults(uid).HasAny);

    public override List<ActivityBtnInfo> GetStageActivityBtnInfos() =>
    [
        CreateWindowButton("img_icon_see", UIDef.UIStageActivityModeSelect, "模式"),
        CreateWindowButton("img_icon_team_details", UIDef.UIAppleContestTeamsInfo, "队伍"),
        CreateWindowButton("img_icon_contest_details", UIDef.UIStageActivitySingSeat, "嘉宾席"),
        new(Icons + "img_icon_end", Finish, "结束"),
        CreateWindowButton("img_icon_end", UIDef.UIStageActivitySingDetails, "排名"),
        CreateWindowButton("img_icon_end", UIDef.UIStageActivityVoteSb, "投票"),
        CreateWindowButton("img_icon_end", UIDef.UIStageActivityTroopFireworks, "烟花"),
        CreateWindowButton("img_icon_end", UIDef.UIStageActivityTroopHandBouquet, "献花"),
    ];

    /// <summary>Returns what a singer has received so far.</summary>
    public StageSingActivityData GetResults(long singerUid)
    {
        if (!singers.TryGetValue(singerUid, out var singer)) singers[singerUid] = singer = new StageSingActivityData();
        return singer;
    }

    /// <summary>Gives a singer one of the contest host's votes. Returns false if there are none left.</summary>
    public bool TryVoteFor(long singerUid)
    {
        if (RemainingVotes == 0) return false;
        RemainingVotes--;
        GetResults(singerUid).CurrentVote++;
        return true;
    }

    /// <summary>Ends the singing contest, and shows the contest host's usual buttons again.</summary>
    private static void Finish()
    {
        GameService.Instance.StartOrEndSingingContest(isStart: false);
        GameManager.Instance.mainUI?.UpdateActivityBtns();
    }

    private static ActivityBtnInfo CreateWindowButton(string icon, string window, string caption) =>
        new(Icons + icon, () => UIManager.Instance.OpenPopWindow(window), caption);
}
