/*
 * Adds the choice of mode, the team colours and the matchmaking timer to the common lobby in
 * UIFormTeam. Clicks send requests to the server, and the display follows the lobby data that
 * arrives in FormTeamDataUpdate. That method passes the data to ShowSelectedMode and
 * ShowMatchmakingProgress; the latter sets _IsShowMatchTime and _StartMatchTime, from which
 * OnFrame counts the waiting time. A separate event shows or hides the matchmaking mode.
 */
using DefProto;
using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Client;

/// <summary>The lobby of the match-three game, where the master chooses the mode.</summary>
public sealed class UISubGameEliminateTeam : UIFormTeam
{
    private const float HeightOfThreeModes = 350;
    private const float HeightOfTwoModes = 280;

    public Text _ModeText;
    public SceneObject _ModeSelectObj;
    public SceneObject _MatchModeBtnObj;
    public UIRect _ModeChangeBtnsBG;
    public SceneObject _CancelPrepareObj;
    public Text _StartBtnTxt;
    public Text _TimeTxt;
    public SceneObject _VsObj;
    public SceneObject _ModeBtnObj;
    public SceneObject _matchingObj;

    /// <summary>Template for the team colour behind each seat.</summary>
    public UISubGameEliminatePlayerBg _PlayerBg;

    private bool _IsShowMatchTime;
    private long _StartMatchTime;

    public void OnClickChangeMode()
    {
        if (_IsShowMatchTime) GameLoader.Instance?.ShowTip("游戏正在匹配中，无法切换模式");
        else _ModeSelectObj.IsActive = true;
    }

    public void OnClick1v1Mode() => OnClickModeSelect(ModeType.Mt1V1);

    public void OnClick2V2Mode() => OnClickModeSelect(ModeType.Mt2V2);

    public void OnClick2V2Match() => OnClickModeSelect(ModeType.Mt2V2FreeMatch);

    /// <summary>
    /// The list of modes closes whether the server accepts or refuses the change; a refusal is
    /// explained first. The label on the lobby changes when new lobby data arrives, not here.
    /// </summary>
    public void OnClickModeSelect(ModeType mode) => GameService.Instance.CSHouseGameChangeModel(mode, CloseModes, (code, message) =>
    {
        RefusalTexts.ShowLobbyRefusal(code, message);
        CloseModes();
    });

    public void OnClickCancelPrepare()
    {
        if (FormTeamDataManager.Instance.SelfIsInTeam) GameService.Instance.CSHouseGameCancelMatch();
    }

    protected override void OnStart()
    {
        _matchingObj.IsActive = false;
        // Called once directly, because the event reports later changes and not the current
        // setting.
        MatchThreeModeSwitchChange();
        EventDispatcher.Instance.AddListener(EventType.MatchThreeModeSwitchChange, MatchThreeModeSwitchChange);
        base.OnStart();
        _ModeSelectObj.IsActive = false;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!_IsShowMatchTime) return;
        // The cached server time can lie slightly before the start of matchmaking, so negative
        // times are cut to 0. A wait of 65400 ms is shown as 65 seconds.
        var spent = Math.Max(0, TimeUtil.GetServerTimeStampToMilliseconds_FromCache() - _StartMatchTime);
        _TimeTxt.Value = Util.GetTimeFormatString((int)(spent / 1000));
    }

    protected override void FormTeamDataUpdate()
    {
        base.FormTeamDataUpdate();
        // The base method closes this lobby if the game has already started.
        if (!IsAlive || hasEnterGame || FormTeamDataManager.Instance.GetHouseGameData() is not { } data) return;
        // Hidden by default on every update; ShowMatchmakingProgress shows it again if it is
        // needed.
        _CancelPrepareObj.IsActive = false;
        // The button for changing the mode is for the master of the lobby.
        _ModeBtnObj.IsActive = data.Players.Any(player => player.IsMaster && player.User?.Uid == DataManager.Instance.uid);
        foreach (var (seat, view) in m_UIFormTeamPlayerList.Index())
        {
            // Reuses the background from an earlier update, so that repeated updates don't pile up
            // copies on a seat.
            var back = view.Object.GetBelow<UISubGameEliminatePlayerBg>() ?? AddTeamBackground(view.Object);
            // Seats 0 and 2 are red, seats 1 and 3 blue.
            back.ShowRedBg(seat % 2 == 0);
            back.ShowBlueBgObj(seat % 2 != 0);
        }
        if (data.GameData is not { } game) return;
        // The mode is shown just when the data is for this lobby's type of game.
        if (game.Type == (int)m_CurrentType) ShowSelectedMode(game.ModeType);
        ShowMatchmakingProgress(game);
    }

    public void CloseModes()
    {
        // Also runs as the callback of a server request, which can be answered after the lobby has
        // gone.
        if (IsAlive) _ModeSelectObj.IsActive = false;
    }

    private UISubGameEliminatePlayerBg AddTeamBackground(SceneObject seat)
    {
        var back = _PlayerBg.Object.CopyTo(seat);
        // As the first child, the colour lies behind the rest of the seat.
        back.ChildIndex = 0;
        back.IsActive = true;
        return back.Get<UISubGameEliminatePlayerBg>()!;
    }

    private void MatchThreeModeSwitchChange()
    {
        // Also false when the group's features haven't been loaded, because the pattern doesn't
        // match null.
        var isOpen = DataManager.Instance.GroupFeature is { MatchThreeMatching: 1 };
        _MatchModeBtnObj.IsActive = isOpen;
        // The panel shrinks from 350 to 280 when the third button is hidden, so that no gap
        // remains.
        _ModeChangeBtnsBG.Size = _ModeChangeBtnsBG.Size with { Y = isOpen ? HeightOfThreeModes : HeightOfTwoModes };
    }

    private void ShowSelectedMode(ModeType mode)
    {
        // An unknown mode leaves the previous texts in place. MtIdle is accepted and shown as 1V1.
        if (mode is not (ModeType.MtIdle or ModeType.Mt1V1 or ModeType.Mt2V2 or ModeType.Mt2V2FreeMatch)) return;
        var isMatchmaking = mode == ModeType.Mt2V2FreeMatch;
        _ModeText.Value = isMatchmaking ? "2V2匹配" : mode == ModeType.Mt2V2 ? "2V2房间" : "1V1";
        _StartBtnTxt.Value = isMatchmaking ? "匹配" : "开始游戏";
        _VsObj.IsActive = !isMatchmaking;
    }

    private void ShowMatchmakingProgress(HouseGame game)
    {
        // People in the room who haven't joined the team see no timer, even while the team is
        // being matched.
        _IsShowMatchTime = game.Phase == Phase.Matching && FormTeamDataManager.Instance.SelfIsInTeam;
        _matchingObj.IsActive = _IsShowMatchTime;
        if (!_IsShowMatchTime)
        {
            // Clears the last value, so that the next search doesn't begin with an old time.
            _TimeTxt.Value = "";
            return;
        }
        // The list may still be open when matching begins, and the mode can't be changed from then
        // on.
        CloseModes();
        _CancelPrepareObj.IsActive = game.ModeType == ModeType.Mt2V2FreeMatch;
        SetStartObjStart(false);
        // Taken from the server's data, so the timer stays right for someone who opens the lobby
        // in the middle of a search.
        _StartMatchTime = game.MatchBeginTs;
    }
}
