/*
 * Shows the outcome of a ranked match for the player's own pair, then prepares the next one.
 * ShowData picks ranks or grades for the before and after texts, hands the points to myTeam, and
 * describes the next grade. The points start at the old score and are counted to the new one after
 * a delay. While the window is open, lobby updates refresh the start button and close the window
 * once a new search begins.
 */
using DefProto;

namespace Client;

/// <summary>The result of a ranked match: the pair's points, their rank or grade, and the reward for the next grade.</summary>
public sealed class UIRankGameAccount : UIPopWindow<RankGameAccountData>
{
    private const int JumpTextTime = 1600;

    public Text txt_LastRank;
    public Text txt_CurRank;
    public UIRankGameAccountItem myTeam;
    public Text txt_LvUpInfo;
    public SceneObject _startBtnObj;

    /// <summary>
    /// Must be set before ShowRanks and ShowGrades run, because both use it to choose what to show.
    /// </summary>
    private bool IsWin;

    private static FormTeamDataManager Lobby => FormTeamDataManager.Instance;

    protected override void OnOpened(RankGameAccountData? arg)
    {
        if (arg is { } data) ShowData(data);
        this.RunAfter(JumpTextTime, () => myTeam.ShowScoreJump());
        // Reports the player as ready while the result is still on screen, so the master can start
        // the next match from this window.
        if (Lobby.SelfIsInTeam) GameService.Instance.OnCSHouseGameReady();
        _startBtnObj.IsActive = Lobby.SelfIsMaster;
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, OnLobbyChanged);
    }

    public void OnClickReturn() => Close();

    public void OnClickMatch()
    {
        Close();
        Lobby.StartGame(true);
    }

    private static string GetRankText(int rank) => rank == 0 ? "未上榜" : $"{rank}名";

    private static string GetNextReward(Qualifying.Types.Reward? reward)
    {
        if (reward is null) return "";
        // The pair's own coins or card come before the partner's gift, so the gift is named only
        // if there is neither.
        if (reward.Coins != 0 || reward.Card is not null) return RankRewards.FormatReward(reward);
        return reward.PartnerReward is { } gift ? gift.PaidGifts.Count > 0 ? "惊喜" : gift.FreeGift?.Name ?? "" : "";
    }

    private static string Highlight(string text) => $"<color=#FF1F23>{text}</color>";

    private static string GetNextGradeText(Qualifying.Types.House ownPair)
    {
        // Pairs who are neither CP nor partners are told that they gain no points, so no goal is
        // worked out for them.
        if (!ownPair.IsCp && !ownPair.IsPartner) return "只有CP、搭子关系一起游戏，才会获得胜点提升段位";
        // A NextDan of 0 means that there is no further goal. The text depends on whether the
        // season offers rewards.
        if (ownPair.NextDan == 0)
            return DataManager.Instance.QualifyingReward == DataManager.QualifyingRewardType.None ? "已达到最高段位！" : "已领取当前赛季所有段位奖励！";
        // Rewards are stored by player, so the two players of a pair can see different ones. A
        // missing entry gives an empty text, and the reward line is left out.
        var reward = GetNextReward(ownPair.NextDanReward.GetValueOrDefault(DataManager.Instance.uid));
        // The points still needed are the next grade's score minus the current one: 500 - 430
        // gives 70.
        var goal = $"再获得{Highlight($"{ownPair.NextDanScore - ownPair.Score}")}胜点提升至{Highlight(Lobby.GetDanStr(ownPair.NextDan))}段位";
        return reward.Length == 0 ? goal : $"{goal}\n可获得{Highlight(reward)}奖励";
    }

    private void ShowData(RankGameAccountData data)
    {
        IsWin = data.IsWin;
        if (!data.AllHouse.TryGetValue(data.HouseId, out var own))
        {
            World.Log.Error("未找到team");
            return;
        }
        // A rank of 0 means unlisted. Ranks are shown if the pair was listed before or after the
        // match, and grades only if it was listed at neither time.
        if (own.Rank != 0 || own.OldRank != 0) ShowRanks(own.OldRank, own.Rank);
        else ShowGrades(own.OldDan, own.Dan);
        myTeam.ShowData(own.Players, own.Score, own.OldScore, own.Dan, IsWin);
        txt_LvUpInfo.Value = GetNextGradeText(own);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "rank_game_result"), ("param1", IsWin ? "1" : "0"), ("param2", $"{own.OldRank}"),
            ("param3", $"{own.Rank}"), ("param4", DataManager.Instance.QualifyingRewardABC));
    }

    /// <summary>Shows the pair's rank before and after the match. If the pair won, a fall in rank is hidden.</summary>
    private void ShowRanks(int oldRank, int newRank)
    {
        txt_LastRank.Value = GetRankText(oldRank);
        // After a win, moving from 12 to 15 or dropping off the list still shows 12. After a loss,
        // the new rank is shown as it is.
        txt_CurRank.Value = GetRankText(IsWin && oldRank != 0 && (newRank == 0 || newRank > oldRank) ? oldRank : newRank);
    }

    private void ShowGrades(int oldGrade, int newGrade)
    {
        txt_LastRank.Value = Lobby.GetDanStr(oldGrade);
        // Keeps the grade in line with the result: a win never shows a lower grade than before,
        // and a loss never a higher one.
        txt_CurRank.Value = Lobby.GetDanStr(IsWin ? Math.Max(oldGrade, newGrade) : Math.Min(oldGrade, newGrade));
    }

    private void OnLobbyChanged()
    {
        // The lobby's master, who starts the next match, may change while this window is open.
        _startBtnObj.IsActive = Lobby.SelfIsMaster;
        // This also closes the window for a player who didn't press start, when the search begins
        // elsewhere.
        if (Lobby.GetHouseGameData()?.GameData?.Phase == HouseGame.Types.Phase.Matching) Close();
    }
}
