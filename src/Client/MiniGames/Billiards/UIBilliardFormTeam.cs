/*
 * Adds modes, cues and the search for opponents to the general team lobby. FormTeamDataUpdate is
 * the centre: on new lobby data it hides the cues, colours the seats, shows the cues that fit the
 * mode, and records whether a search is running. OnFrame uses that record to show the elapsed
 * time, and SetMatchModeState uses it to lock the list of modes. The click handlers only send
 * requests or open windows, and the seats and cues follow from the next lobby data.
 */
using DefProto;
using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Client;

/// <summary>The billiards lobby, for two players or two teams of two. It also shows the players' cues.</summary>
public sealed class UIBilliardFormTeam : UIFormTeam
{
    public UIBilliardCueItem _LeftCueItem;
    public UIBilliardCueItem _MiddleCueItem;
    public UIBilliardCueItem _RightCueItem;
    public Text _BilliardTitileTxt;
    public SceneObject _ModeSelectObj;
    public SceneObject _ModeChangeBtnObj;
    public SceneObject _MatchModeBtnObj;
    public UIRect _ModeChangeBtnsBG;

    /// <summary>Shown, with the elapsed time, while the server is looking for opponents.</summary>
    public SceneObject _CancelPrepareObj;
    public Text _TimeTxt;
    public Text _StartBtnTxt;
    public SceneObject _VsObj;

    /// <summary>
    /// True only while the phase is Matching and the local player is in a team. FormTeamDataUpdate
    /// sets it on new lobby data.
    /// </summary>
    private bool _IsShowMatchTime;
    /// <summary>
    /// Server time in milliseconds at which the search began.
    /// </summary>
    private long _StartMatchTime;

    private static FormTeamDataManager Lobby => FormTeamDataManager.Instance;

    public override void OnClickPrepare()
    {
        var host = HostAppInfo.Instance;
        // When GameRoomMode is 2, a player in a team gets ready through the platform's room
        // manager. Otherwise the base class handles the click.
        if (Lobby.SelfIsInTeam && host.GameRoomMode == 2) PlatformCompatManager.Instance.gameRoomManager.TryReadyGame(host.account);
        else base.OnClickPrepare();
    }

    public void OnClickChg() => UIManager.Instance.OpenPopWindow(UIDef.BilliardCueShop);

    public void OnClickShowModes() => SetMatchModeState(true);

    public void OnClickHideModes() => SetMatchModeState(false);

    public void OnClick1v1Mode() => OnClickModeSelect(ModeType.Mt1V1);

    public void OnClick2V2Mode() => OnClickModeSelect(ModeType.Mt2V2);

    public void OnClick2V2Match() => OnClickModeSelect(ModeType.Mt2V2FreeMatch);

    public void OnClickCancelPrepare()
    {
        if (Lobby.SelfIsInTeam) GameService.Instance.CSHouseGameCancelMatch();
    }

    public void SetMatchModeState(bool isShow)
    {
        // During a search the list can be neither opened nor closed, and a tip says why.
        if (_IsShowMatchTime) GameLoader.Instance?.ShowTip("游戏正在匹配中，无法切换模式");
        else _ModeSelectObj.IsActive = isShow;
    }

    protected override void OnStart()
    {
        _ModeSelectObj.IsActive = _ModeChangeBtnObj.IsActive = false;
        SetMatchModeButtonState();
        // The matching mode can be switched on or off while the lobby is open, so its button is
        // updated again on this event.
        EventDispatcher.Instance.AddListener(EventType.BilliardMatchModeSwitchChange, SetMatchModeButtonState);
        HideCues();
        base.OnStart();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_IsShowMatchTime)
        {
            // Math.Max keeps the time at 0 if the start lies ahead of the server time. A search
            // that began at 10,000 ms shows 65 seconds at 75,400 ms.
            _TimeTxt.Value = Util.GetTimeFormatString(
                (int)Math.Max(0, (TimeUtil.GetServerTimeStampToMilliseconds() - _StartMatchTime) / 1000));
        }
    }

    protected override void FormTeamDataUpdate()
    {
        base.FormTeamDataUpdate();
        if (Lobby.GetHouseGameData() is not { GameData: { } game } data) return;
        // Hiding comes first because SetData shows an item again only for a cue other than 0.
        // Without it, cues from an earlier mode or team would stay on screen.
        HideCues();
        // Only the master can change the mode, only before matching or play starts, and not when
        // GameRoomMode is 2.
        _ModeChangeBtnObj.IsActive = Lobby.SelfIsMaster && HostAppInfo.Instance.GameRoomMode != 2 && game.Phase == Phase.Ready;
        for (var seat = 0; seat < m_UIFormTeamPlayerList.Count; seat++)
        {
            // Seats 0 and 2 are red, and seats 1 and 3 are blue, which matches the teams in 2V2.
            // The background component is added on the first update and reused afterwards.
            var view = m_UIFormTeamPlayerList[seat].Object;
            (view.Get<UIBilliardPlayerBg>() ?? view.Add<UIBilliardPlayerBg>()).SetTeamColor(isRed: seat % 2 == 0);
        }
        // Data for another type of game leaves the cues hidden and the title as it was.
        if (game.Type == (int)m_CurrentType) ShowModeAndCues(game, data.Players);
        _IsShowMatchTime = game.Phase == Phase.Matching && Lobby.SelfIsInTeam;
        _StartMatchTime = game.MatchBeginTs;
        _CancelPrepareObj.IsActive = _IsShowMatchTime;
        // Close the list of modes when its button disappears. Otherwise, the player couldn't close it any more.
        if (!_ModeChangeBtnObj.IsActive) _ModeSelectObj.IsActive = false;
        // The start button is switched off during a search, and outside a search the old time is
        // cleared.
        if (_IsShowMatchTime) SetStartObjStart(false);
        else _TimeTxt.Value = "";
    }

    /// <summary>
    /// The list of modes closes on success as well as on refusal, and a refusal also shows its
    /// reason.
    /// </summary>
    private void OnClickModeSelect(ModeType mode) =>
        GameService.Instance.CSHouseGameChangeModel(mode, () => SetMatchModeState(false), (code, message) =>
        {
            RefusalTexts.ShowLobbyRefusal(code, message);
            SetMatchModeState(false);
        });

    private void SetMatchModeButtonState()
    {
        // Without feature data the result is false, so the matching mode isn't offered.
        var isOffered = DataManager.Instance.GroupFeature?.BilliardsMatching == 1;
        _MatchModeBtnObj.IsActive = isOffered;
        // The background is 140 units lower when the matching button is hidden.
        _ModeChangeBtnsBG.Size = _ModeChangeBtnsBG.Size with { Y = isOffered ? 560 : 420 };
    }

    private void HideCues() => _LeftCueItem.Object.IsActive = _MiddleCueItem.Object.IsActive = _RightCueItem.Object.IsActive = false;

    private void ShowModeAndCues(HouseGame game, IList<HouseGamePlayer> players)
    {
        // Switched on at each call, because ShowWaitingTeam switches it off and a later update may
        // bring opponents.
        _VsObj.IsActive = true;
        _StartBtnTxt.Value = game.ModeType == ModeType.Mt2V2FreeMatch ? "匹配" : "开始游戏";
        switch (game.ModeType)
        {
            // A lobby whose mode is still idle is shown as 1V1.
            case ModeType.MtIdle or ModeType.Mt1V1:
                _BilliardTitileTxt.Value = "1V1";
                // In this mode cues are looked up by the player's Uid. A missing entry gives 0,
                // which leaves the item hidden.
                foreach (var player in players)
                    ShowPlayerCue(player, game.BilliardsParam?.CueIds.GetValueOrDefault(player.User?.Uid ?? 0) ?? 0);
                break;
            case ModeType.Mt2V2:
                _BilliardTitileTxt.Value = "2V2房间";
                SetCue2V2(game);
                break;
            case ModeType.Mt2V2FreeMatch:
                _BilliardTitileTxt.Value = "2V2匹配";
                // Four seats mean that both teams are known, and two seats mean that one team is
                // still waiting. Other sizes show no cues.
                if (game.SlotNum == 4) SetCue2V2(game);
                else if (game.SlotNum == 2) ShowWaitingTeam(game);
                break;
        }
    }

    private void ShowPlayerCue(HouseGamePlayer player, int cueId)
    {
        // Only seats 0 and 1 have a cue item in 1V1, on the left and on the right.
        if (player.SlotId is not (0 or 1)) return;
        var isSelf = player.User?.Uid == DataManager.Instance.uid;
        (player.SlotId == 0 ? _LeftCueItem : _RightCueItem).SetData(isSelf, cueId, this, player.SlotId);
        // Tells the CueManager which cue the local player has, even if it is 0 and nothing is
        // shown.
        if (isSelf) CueManager.Instance.UpdateCurrentCue(cueId);
    }

    /// <summary>Shows the cues of both teams. Players on seats with even numbers belong to the left team.</summary>
    private void SetCue2V2(HouseGame game)
    {
        var (left, right) = (GetTeamCueId(game, 0), GetTeamCueId(game, 1));
        // Null when the local player has no seat. Both comparisons below are then false, so
        // neither side gets a select button and the current cue stays as it was. Seat 3 gives 3 %
        // 2 = 1 and belongs to the right team.
        var seat = Lobby.GetSelf()?.SlotId;
        _LeftCueItem.SetData(seat % 2 == 0, left, this, 0);
        _RightCueItem.SetData(seat % 2 == 1, right, this, 1);
        if (seat is not null) CueManager.Instance.UpdateCurrentCue(seat % 2 == 0 ? left : right);
    }

    private void ShowWaitingTeam(HouseGame game)
    {
        var cue = GetTeamCueId(game, 0);
        CueManager.Instance.UpdateCurrentCue(cue);
        // Index 2 gives the middle item a stage of its own, apart from the left and right ones.
        _MiddleCueItem.SetData(Lobby.SelfIsInTeam, cue, this, 2);
        _VsObj.IsActive = false;
    }

    /// <summary>
    /// Team 0 is the left or waiting team, and team 1 is the right one. Missing parameters or a
    /// missing team give 0, which means no cue.
    /// </summary>
    private static int GetTeamCueId(HouseGame game, int teamIndex) => game.BilliardsParam?.TeamCueIds.GetValueOrDefault(teamIndex) ?? 0;
}
