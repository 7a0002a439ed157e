/*
 * Drives the ranked lobby from two inputs: the season reply, requested at start and again once the
 * season's end has passed, and the lobby updates, which carry the phase of the match.
 * FormTeamDataUpdate turns the phase into what is visible: the timer and cancel button while
 * matching, and the success window once a match with a future entry time is set. EnterGame waits
 * for that time, and CancelEntry undoes the wait if the phase returns to Ready. The last matching
 * state, the pending timer's ID and the success window are kept in fields, so that repeated
 * updates don't repeat these steps.
 */
using DefProto;
using Param = DefProto.HouseGame.Types.QualifyingParam;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Client;

/// <summary>
/// The lobby of ranked mode. It shows the best pairs of the season and the player's own rank, and starts the search for opponents.
/// </summary>
public sealed partial class UIFormTeamRank : UIFormTeam
{
    public Text _gameTimeTxt;
    public Text _rewardTxt;
    public Text _recordTxt;
    public Text _rankTxt;
    public Text _winTxt;

    /// <summary>How long the search for opponents has taken so far.</summary>
    public Text _matchTimeTxt;
    public Text _cancelMatchingTxt;
    public SceneObject _moveUpBtnObj;
    public SceneObject _historyBtnObj;

    /// <summary>The button that opens the rules of ranked mode.</summary>
    public SceneObject _viewDetailsBtnObj;
    public SceneObject _danDetailsBtnObj;
    public SceneObject _cancelPrepareBtnObj;
    public SceneObject _tickBtnObj;
    public SceneObject _noPersonObj;
    public SceneObject _danGradingTxtObj;
    public UIRankDanGradingStar _danGradingStar;
    public LongList _loopList;

    /// <summary>Lists the games from which the server chooses one for each match.</summary>
    public Text gamesTxt;

    /// <summary>
    /// Null until the first reply arrives, and again from the end of a season until the next reply,
    /// so its readers must handle null.
    /// </summary>
    private SCGameQualifyingInfo? _qualifyingData;
    private bool _isShowMatchTime;
    /// <summary>
    /// Whether the previous lobby update was in the Matching phase. Comparing it with the new phase
    /// shows when a search begins or ends.
    /// </summary>
    private bool _recordLastMatchState;
    private long _startMatchTime;
    /// <summary>
    /// The timer that will enter the game, or 0 if none is pending. It must return to 0 when the
    /// timer fires or is stopped, or EnterGame would not schedule another entry.
    /// </summary>
    private int enterGameDelayCallID;
    private UIPopWindow? _successPopWindow;

    private static FormTeamDataManager Lobby => FormTeamDataManager.Instance;

    public void OnClickRankStart()
    {
        if (Lobby.GetHouseGameData() is not { } data) return;
        if (data.Players.Count < 2) Util.ShowFlyText("需要2名玩家才能进行匹配");
        else Lobby.StartGame(true);
    }

    /// <summary>
    /// Only sends the request. The timer and buttons change when a later lobby update reports
    /// another phase.
    /// </summary>
    public void OnClickCancelPrepare()
    {
        if (Lobby.SelfIsInTeam) GameService.Instance.CSHouseGameCancelMatch();
    }

    /// <summary>
    /// During a search, leaving goes through a confirmation window first. Otherwise the player
    /// leaves at once.
    /// </summary>
    public void OnClickRankExit()
    {
        if (!Lobby.SelfIsInTeam) return;
        if (_isShowMatchTime) UIManager.Instance.OpenPopWindow(UIDef.UIRankSecondConfirm);
        else OnClickExitGame();
    }

    public void OnClickDanGrading() =>
        GameService.Instance.OnCSGameQualifyingDan(
            Lobby.PartnerUid, reply => UIManager.Instance.OpenPopWindow(UIDef.UIRankMatchDanGrading, args: reply));

    public void OnClickRecordDetailInfo() =>
        GameService.Instance.OnCSGameQualifyingRecord(
            Lobby.PartnerUid, reply => UIManager.Instance.OpenPopWindow(UIDef.UIRankGameHistoryList, args: reply));

    public void OnClickHistoryRank() => GameService.Instance.OnCSGameQualifyingHistory(
        Lobby.PartnerUid,
        reply => UIManager.Instance.OpenPopWindow(UIDef.UIRankMatchGameHistoryReward, args: reply),
        (code, _) =>
        {
            // This code is answered with a text saying that there are no history records. Other
            // codes show nothing here.
            if (code == "OBE-8314") Util.ShowFlyText("没有历史记录");
        });

    public void OnClickSelfRank()
    {
        // The list is searched for both players of the pair, so without a partner there is nothing
        // to look up.
        if (Lobby.GetPartner() is null) Util.ShowFlyText("您和队友同时在队伍中才能查看排名");
        else if (GetSelfRank() is >= 0 and < 100 and var index) _loopList.ScrollTo(index);
        else Util.ShowFlyText("当前未上榜");
    }

    public void OnClickMoveUp()
    {
        if (_qualifyingData is not null) _loopList.ScrollTo(0);
    }

    protected override void OnStart()
    {
        base.OnStart();
        var games = TableManager.Instance.GetQualifying_GameList()?.Select(row => SubGameManager.GetGameName((SubGameType)row.ID)) ?? [];
        gamesTxt.Value = $"🎲 每局抽一个玩：{string.Join("、", games)}";
        RequestSeasonInfo();
        StartRoutine(ShowResultWhenSeated());
        StartRoutine(ShowPromotions());
        EventDispatcher.Instance.AddListener<SCGameScratchCardsBagPush>(EventType.SubGameScratchCardsBagPush, OnSCGameScratchCardsBagPush);
        EventDispatcher.Instance.AddListener<SCGameScratchCardPush>(EventType.SubGameScratchCardPush, OnSCGameScratchCardPush);
        EventDispatcher.Instance.AddListener<SCGameScratchClaimPush>(EventType.SubGameGameScratchClaimPush, ShowPrizeAfterDelay);
        _tickBtnObj.IsActive = DataManager.Instance.QualifyingReward == DataManager.QualifyingRewardType.Ticket;
        PlatformCompatManager.Instance.gameRoomManager.ShowAppView(false);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        // The comparison is false while the data is null. Clearing the data before the request
        // therefore keeps this from sending another one on each frame until the reply arrives.
        if (now >= _qualifyingData?.EndTs)
        {
            _qualifyingData = null;
            RequestSeasonInfo();
        }
        // The start is not read from the cached clock used here, so the difference can be
        // negative. The timer is then hidden and its text held at zero; 65,400 ms gives 65
        // seconds.
        var passed = now - _startMatchTime;
        _matchTimeTxt.Object.Parent!.IsActive = _isShowMatchTime && passed >= 0;
        if (_isShowMatchTime) _matchTimeTxt.Value = Util.GetTimeFormatString((int)(Math.Max(passed, 0) / 1000));
        _moveUpBtnObj.IsActive = _qualifyingData is { Ranks.Count: > 0 } && _loopList.View.Scrolled > 10;
    }

    protected override void FormTeamDataUpdate()
    {
        base.FormTeamDataUpdate();
        // Without game data the display stays as it was, and the last matching state is kept for
        // the next update.
        if (Lobby.GetHouseGameData() is not { GameData: { } game } data) return;
        // Must be read before the next line overwrites the field, because the checks below need
        // the state from before this update.
        var hasMatched = _recordLastMatchState;
        _isShowMatchTime = _recordLastMatchState = game.Phase == Phase.Matching;
        _cancelPrepareBtnObj.IsActive = _isShowMatchTime;
        gamesTxt.Object.IsActive = game.Phase == Phase.Ready;
        // Going from Matching back to Ready means that the search ended without a match. A search
        // that succeeds is reported in ShowOpponentsFound.
        if (hasMatched && game.Phase == Phase.Ready) ReportMatchmakingResult("0");
        if (_isShowMatchTime)
        {
            _startMatchTime = TimeUtil.GetServerTimeStampToMilliseconds();
            _cancelMatchingTxt.Value = Lobby.SelfIsInTeam ? "取消匹配" : "匹配中";
            SetStartObjStart(false);
            SetExitObjState(Lobby.SelfIsInTeam);
            // Windows are closed only when the search begins, so that later updates in the same
            // phase don't close what the player has opened since.
            if (!hasMatched) UIManager.Instance.ClearAllWindows(false);
        }
        SetDanGrading(game.QualifyingParam);
        // A pending entry in the Ready phase means that the match was called off after opponents
        // had been found.
        if (game.Phase == Phase.Ready && enterGameDelayCallID != 0) CancelEntry();
        ShowOpponentsFound(data);
        // Tickets are tied to the partner recorded in ticketPartner, so they close when the
        // partner leaves or is replaced.
        if ((_cardsBgPopWindow.IsAlive() || IsScratching) && Lobby.PartnerUid != ticketPartner) CloseTickets();
    }

    /// <summary>Enters the game at the time that the server has set, so that all players start together.</summary>
    protected override void EnterGame()
    {
        if (Lobby.GetHouseGameData() is not { GameData: { Phase: Phase.Gaming, QualifyingParam: { } param } }) return;
        // If the entry time has come, the game starts at once. Otherwise one timer is set, and the
        // check for 0 stops repeated updates from adding more.
        if (param.QualifyingEnterTimestamp <= TimeUtil.GetServerTimeStampToMilliseconds()) base.EnterGame();
        else if (enterGameDelayCallID == 0) enterGameDelayCallID = this.RunAt(param.QualifyingEnterTimestamp, () =>
        {
            // The timer has fired, so its ID is cleared first; a later Ready update then won't try
            // to cancel it.
            enterGameDelayCallID = 0;
            UIManager.Instance.ClearAllWindows(false);
            base.EnterGame();
        });
    }

    /// <summary>Stays in the lobby, because the opponents left before the match began.</summary>
    private void CancelEntry()
    {
        TimerScheduler.Instance.StopTimer(enterGameDelayCallID);
        enterGameDelayCallID = 0;
        if (_successPopWindow.IsAlive()) _successPopWindow.Close();
        StartRoutine(ShowResultWhenSeated());
    }

    private void RequestSeasonInfo() => GameService.Instance.OnCSGameQualifyingInfo(reply =>
    {
        // The reply can arrive after the lobby has closed, when its texts and objects must no
        // longer be touched.
        if (!IsAlive) return;
        _qualifyingData = reply;
        Lobby.QualifyingId = reply.QualifyingId;
        _rewardTxt.Value = reply.Description;
        _viewDetailsBtnObj.IsActive = reply.Description.Length > 0;
        SetSeasonData(reply);
        // Show the pair's results now, because the lobby's next update may take a while.
        if (reply.SelfRanks is { } own)
        {
            SetDanGrading(new Param
            {
                Rank = own.Rank_,
                Score = own.Score,
                WinCount = own.WinCount,
                LoseCount = own.LoseCount,
                Dan = own.Dan,
            });
        }
    }, RefusalTexts.ShowLobbyRefusal);

    /// <summary>
    /// The code is "1" when opponents are found and "0" when the lobby returns from Matching to
    /// Ready.
    /// </summary>
    private static void ReportMatchmakingResult(string resultCode) =>
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_MATCH_RESULT, ("result", resultCode));

    /// <summary>
    /// Runs on each update, but acts only if the entry time is still ahead and no success window is
    /// open, so a repeated update neither reports nor opens it twice.
    /// </summary>
    private void ShowOpponentsFound(SCHouseGameUpdate data)
    {
        if (data.GameData is not { Phase: Phase.Gaming, QualifyingParam.QualifyingEnterTimestamp: var time }
            || time <= TimeUtil.GetServerTimeStampToMilliseconds()
            || _successPopWindow.IsAlive())
            return;
        ReportMatchmakingResult("1");
        UIManager.Instance.OpenPopWindow(UIDef.UIRankGameMatchSuccess, window => _successPopWindow = window, data);
    }

    /// <summary>
    /// Accepts null for a pair without ranked data, which then shows as grade 0: the text for
    /// ungraded pairs replaces the badge, and rank, points and record read as none.
    /// </summary>
    private void SetDanGrading(Param? param)
    {
        var dan = param?.Dan ?? 0;
        _danGradingStar.Object.IsActive = dan != 0;
        _danGradingTxtObj.IsActive = dan == 0;
        if (dan != 0) _danGradingStar.SetStarData(dan);
        _rankTxt.Value = "排名：" + FormatNumber(param?.Rank);
        _winTxt.Value = "胜点：" + FormatNumber(param?.Score);
        // One win or one loss is enough to show the record, so 3 wins and 0 losses give "3胜/0负".
        _recordTxt.Value = param is { WinCount: > 0 } or { LoseCount: > 0 } ? $"战绩：{param.WinCount}胜/{param.LoseCount}负" : "战绩：无";
        _danDetailsBtnObj.IsActive = param is not null && Lobby.SelfIsInTeam;
        // An empty seat gets grade 0, which hides its frame. Both players of the pair share one
        // grade.
        foreach (var seat in m_UIFormTeamPlayerList) seat.Get<UIRankDanFrame>()?.SetData(seat.player is null ? 0 : dan);

        static string FormatNumber(int? number) => number is >= 1 ? $"{number}" : "无";
    }

    private void SetSeasonData(SCGameQualifyingInfo data)
    {
        // The first season has no season before it, so the history button appears from season 2
        // on.
        _historyBtnObj.IsActive = data.QualifyingId > 1;
        // The season's times are in milliseconds, as the comparison in OnFrame needs, and are
        // divided down to seconds for the conversion.
        var (begin, end) = (Util.ConvertTimestampToString(data.BeginTs / 1000), Util.ConvertTimestampToString(data.EndTs / 1000));
        _gameTimeTxt.Value = $"第{data.QualifyingId}赛季: {begin}-{end}";
        // The rows read from this reply and not from the field, so they still work after OnFrame
        // has cleared the field.
        _loopList.Show(data.Ranks.Count, (row, index) => row.Get<UIRankMainItem>()!.SetData(data.Ranks[index]));
        _noPersonObj.IsActive = data.Ranks.Count == 0;
    }

    /// <summary>Returns the pair's index in the list of the best pairs, or -1 if it isn't listed.</summary>
    private int GetSelfRank()
    {
        // Both players must be in the same entry. An entry that either of them earned with someone
        // else doesn't count.
        var (own, partner) = (DataManager.Instance.uid, Lobby.PartnerUid);
        return _qualifyingData?.Ranks.ToList().FindIndex(
            rank => rank.Players.Any(player => player.Uid == own) && rank.Players.Any(player => player.Uid == partner))
            ?? -1;
    }
}
