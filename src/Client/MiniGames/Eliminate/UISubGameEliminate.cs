using DefProto;
using PlayerInfo = DefProto.MatchThree.Types.Player;
using State = DefProto.MatchThree.Types.State;
using Team = DefProto.MatchThree.Types.Team;

namespace Client;

/// <summary>The screen around the match-three board. It shows both teams with their health, whose turn it is, and the time left.</summary>
public sealed partial class UISubGameEliminate : UITopWindow
{
    public UISubGameEliminatePlayerItem _LeftPlayerItem;
    public UISubGameEliminatePlayerBg _leftTeamBg;
    public UISubGameEliminatePlayerBg _rightTeamBg;
    public Text _leftTeamTxt;
    public Text _rightTeamTxt;
    public UISubGameEliminatePlayerItem _RightPlayerItem;
    public Slider _LeftBloodSlider;
    public Slider _RightBloodSlider;
    public Text _LeftBloodSliderTxt;
    public Text _RightBloodSliderTxt;
    public SceneObject _topObj;
    public SceneObject _maskObj;
    public Text _maskTxt;

    /// <summary>Shown while the player waits for others to decide whether to play again.</summary>
    public SceneObject _waitOtherPlayerSelect;
    public SceneObject _waitOtherPlayerLoad;

    /// <summary>Information about the current turn, which is hidden until all players have loaded the game.</summary>
    public SceneObject[] turnCards = [];

    private readonly List<UISubGameEliminatePlayerItem> _LeftPlayerItemList = [];
    private readonly List<UISubGameEliminatePlayerItem> _RightPlayerItemList = [];

    private static long OwnUid => DataManager.Instance.uid;

    private static long Now => TimeUtil.GetServerTimeStampToMilliseconds();

    private static SubGameEliminate? Game =>
        SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>();

    private static SCMatchThreeInfoPush? Info => Game?.SCMatchThreeInfoData;

    public void SetTopObjState(bool isShow) => _topObj.IsActive = isShow;

    public void SetMaskObjState(bool isShow)
    {
        _maskObj.IsActive = isShow;
        // Also hide the message that tells the player to wait for their turn.
        if (!isShow) _subGameEliminateMask.Object.IsActive = false;
    }

    public void SetMaskTxt(string text) => _maskTxt.Value = text;

    public void SetOtherPlayerSelect(bool isShow) => _waitOtherPlayerSelect.IsActive = isShow;

    public void SetOtherPlayerLoad(bool isShow)
    {
        _waitOtherPlayerLoad.IsActive = isShow;
        foreach (var card in turnCards) card.IsActive = !isShow;
    }

    protected override void OnStart()
    {
        _LeftPlayerItem.Object.IsActive = _RightPlayerItem.Object.IsActive = false;
        SubscribeToEvents();
        Util.PingAndSyncTime();
        GameService.Instance.RefreshAllMoney(0, 0, 0, "SubGameEliminate_Start", 0);
        // Hide the players until the server's first message says who they are.
        SetTopObjState(false);
        SetMaskObjState(false);
        SetOtherPlayerSelect(false);
        SetOtherPlayerLoad(true);
        OnSCMatchThreeInfoInit();
        OnSCMatchThreeInfoUpdate();
    }

    private void SubscribeToEvents()
    {
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.OnSCMatchThreeInfoInit, OnSCMatchThreeInfoInit);
        events.AddListener(EventType.OnSCMatchThreeInfoUpdate, OnSCMatchThreeInfoUpdate);
        events.AddListener(EventType.OnSCMatchThreeTurnUpdate, OnSCMatchThreeTurnUpdate);
        events.AddListener<MovePos>(EventType.MatchThreeHandTip, MatchThreeHandTip);
        events.AddListener<List<Vector3>, long>(EventType.MatchThreeDestroyPos, MatchThreeDestroyPos);
        events.AddListener<SCMatchThreeEliminatePush>(EventType.OnSCMatchThreeEliminatePush, OnSCMatchThreeEliminatePush);
        events.AddListener<SCMatchThreeAgainPush>(EventType.OnSCMatchThreeAgainPush, OnSCMatchThreeAgainPush);
        events.AddListener<SCMatchThreeOperationEndPush>(EventType.OnSCMatchThreeOperationEndPush, OnSCMatchThreeOperationEndPush);
    }

    /// <summary>Prepares the screen for a new game and its players.</summary>
    private void OnSCMatchThreeInfoInit()
    {
        _currentPlayerId = 0;
        _stepIndex = -1;
        _EndTime = 0;
        _updateBloodEffect = true;
        HideTemporaryElements();
        SetTitleTxt("");
        if (Info is not { } info) return;
        SetOtherPlayerSelect(false);
        var (own, others) = GetOwnAndOpposingTeam(info);
        ShowTeamMembers(_LeftPlayerItemList, _LeftPlayerItem, own);
        ShowTeamMembers(_RightPlayerItemList, _RightPlayerItem, others);
        // Each team keeps the colour that it had in the lobby.
        var isBlue = own.FirstOrDefault()?.Color == MatchThree.Types.PlayerColor.PcBlue;
        _leftTeamBg.Show(isBlue);
        _rightTeamBg.Show(!isBlue);
        // Spectators have no team of their own, so name the teams by their colours.
        if (Game?.IsSpectator() == true) (_leftTeamTxt.Value, _rightTeamTxt.Value) = isBlue ? ("蓝队", "红队") : ("红队", "蓝队");
    }

    /// <summary>Returns the player's own team and the opposing team. For spectators, the team of the lobby's master comes first.</summary>
    internal static (List<PlayerInfo> Own, List<PlayerInfo> Others) GetOwnAndOpposingTeam(SCMatchThreeInfoPush info)
    {
        var seenFrom = info.Players.ContainsKey(OwnUid) ? OwnUid : FormTeamDataManager.Instance.GetMasterId();
        if (!info.Players.TryGetValue(seenFrom, out var self)) return ([], []);
        var sides = info.Players.Values.ToLookup(player => player.Color == self.Color);
        return ([.. sides[true]], [.. sides[false]]);
    }

    private static void ShowTeamMembers(
        List<UISubGameEliminatePlayerItem> items, UISubGameEliminatePlayerItem template, List<PlayerInfo> players)
    {
        while (items.Count < players.Count) items.Add(template.Object.CopyTo(template.Object.Parent).Get<UISubGameEliminatePlayerItem>()!);
        for (var i = 0; i < items.Count; i++)
        {
            items[i].Object.IsActive = i < players.Count;
            items[i].SetData(players.ElementAtOrDefault(i));
        }
    }

    private void OnSCMatchThreeInfoUpdate()
    {
        if (Game is not { } game || Info is not { } info) return;
        if (info.State == State.SRunning && info.StartTime > Now)
        {
            UIManager.Instance.OpenPopWindow(UIDef.SubGameEliminateStart);
            this.RunAt(info.StartTime, () => SetShowCurrentPlayerState(isGameStart: true));
        }
        if (info.State != State.SSettle) SetOtherPlayerSelect(false);
        SetOtherPlayerLoad(info.State == State.SInit);
        SetTopObjState(info.State != State.SSettle);
        foreach (var team in info.Teams.Values) ShowTeamHealth(team);
        foreach (var item in _LeftPlayerItemList.Concat(_RightPlayerItemList)) item.SetHeadGray(info.CurrentPlayerUid);
        var isWaiting = !game.IsSpectator() && info.State == State.SRunning && info.CurrentPlayerUid != OwnUid;
        SetMaskObjState(isWaiting);
        if (isWaiting) SetMaskTxt(game.IsSelfTeam(info.CurrentPlayerUid) ? "队友消除中" : "敌方消除中");
        OnSCMatchThreeTurnUpdate();
        if (game.GetPlayerInfo(info.CurrentPlayerUid) is not { } mover) return;
        (_EndTime, _TotalStepTime) = (mover.StepEndTime, mover.StepCountDown);
        SetCurrentStep(StepsOfTurn - mover.LeftStep);
    }

    private void OnSCMatchThreeAgainPush(SCMatchThreeAgainPush push)
    {
        if (push.SelectedUids.Contains(OwnUid)) SetOtherPlayerSelect(true);
    }

    /// <summary>Returns whether a team is shown on the left, or null if the players aren't known yet.</summary>
    private bool? IsLeftTeam(Team team) => _LeftPlayerItemList.FirstOrDefault()?.PlayerData is { } first ? first.Color == team.Color : null;

    private void ShowTeamHealth(Team team)
    {
        if (IsLeftTeam(team) is not { } isLeft) return;
        var share = team.MaxHp > 0 ? team.Hp / team.MaxHp : 0;
        (isLeft ? _LeftBloodSlider : _RightBloodSlider).Value = share;
        (isLeft ? _LeftBloodSliderTxt : _RightBloodSliderTxt).Value = $"{(int)MathF.Ceiling(share * 100)}%";
    }
}
