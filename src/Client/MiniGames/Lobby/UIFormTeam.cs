/*
 * Shows the seats and buttons of a mini-game's lobby and takes the player into the round when it
 * starts. OnStart listens for lobby updates, draws the data that is already there and then asks
 * the server to join. After that, each FormTeamDataUpdate event redraws the window from
 * FormTeamDataManager and checks whether to enter the game. Most clicks only send a request; the
 * window changes when the next update arrives. Subclasses can replace the handling of updates,
 * entering and getting ready.
 */
using DefProto;
using Color = Engine.Color;
using GameType = DefProto.HouseGame.Types.Type;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Client;

/// <summary>The lobby window of a mini-game, in which players take seats, get ready and start the game.</summary>
public class UIFormTeam : UIPopWindow
{
    /// <summary>
    /// Limits for the height of a seat's cell, used by FitSeatsIntoWindow.
    /// </summary>
    private const float LowestSeat = 400;
    private const float HighestSeat = 520;

    private static readonly Color gray = new(0.5f, 0.5f, 0.5f);

    /// <summary>
    /// The nullable parts may be missing from a window; the setters below then do nothing.
    /// </summary>
    public Text? m_TitileTxt;
    public Text? m_InfoTxt;
    public SceneObject? m_JoinObj;
    public SceneObject? m_PrepareObj;
    public SceneObject? m_StartObj;
    public SceneObject? m_ExitTeamObj;
    public Image? m_PrepareImage;
    public SceneObject? m_IsInGame;
    /// <summary>
    /// ShowSeats copies this seat for each slot. OnStart hides it, so it never counts as a seat
    /// itself.
    /// </summary>
    public UIFormTeamPlayer m_SlotTemplate;

    /// <summary>The mini-game whose lobby this window shows.</summary>
    public GameType m_CurrentType;

    private protected readonly List<UIFormTeamPlayer> m_UIFormTeamPlayerList = [];
    /// <summary>
    /// Set when the player enters the round. It stops later updates from entering again, and stops
    /// invitations from popping up.
    /// </summary>
    private protected bool hasEnterGame;
    /// <summary>
    /// The round for which ShowCannotWatchMessage last ran, so that repeated updates don't repeat
    /// the tip.
    /// </summary>
    private long _recordLastSceneId;
    private SceneObject? _recordLastTipObj;
    private UIMsgBox? leaveQuestion;

    private static FormTeamDataManager Lobby => FormTeamDataManager.Instance;

    /// <summary>
    /// The first player who is neither a bot nor the local player, or null if there is none or no
    /// lobby data yet.
    /// </summary>
    private static HouseGamePlayer? OtherHumanPlayer =>
        Lobby.GetHouseGameData()?.Players.FirstOrDefault(player => player.IsAi == 0 && player.User.Uid != DataManager.Instance.uid);

    private static string LeaveText => (OtherHumanPlayer is { } friend ? $"{friend.User.Nickname}也在这里，" : "") + "要离开大厅吗？";

    /// <param name="seatNumber">The number of the seat, or -1 for any seat.</param>
    public static void RequestSeat(int seatNumber)
    {
        var host = HostAppInfo.Instance;
        // With this source and a host game room, the host's room manager handles the seat.
        // Otherwise, GameLoader joins the game.
        if (host.sourceType == "channel_10" && PlatformCompatManager.Instance.IsGameRoom())
            PlatformCompatManager.Instance.gameRoomManager.TryJoinTeam(host.account, seatNumber);
        else GameLoader.Instance?.JoinGame(seatNumber);
    }

    public void OnClickJoinGame() => RequestSeat(-1);

    public void OnClickExitGame()
    {
        // The request needs the uid of the game, not of the house, so nothing is sent before lobby
        // data exists.
        if (Lobby.GetHouseGameData()?.GameData is { } game) GameService.Instance.OnCSHouseGameExit(game.Uid);
    }

    public virtual void OnClickPrepare()
    {
        // TrackGameReady is the success callback, so readiness isn't tracked when the player
        // merely clicks.
        if (Lobby.SelfIsInTeam) GameService.Instance.OnCSHouseGameReady(Lobby.TrackGameReady);
        else GameLoader.Instance?.ShowTip("请先加入队伍");
    }

    public void OnClickStart() => Lobby.StartGame(false);

    public void OnClickInfo() => GameLoader.Instance?.ShowHelp();

    public void OnClickClose() => Close();

    /// <summary>Returns to the park. If other players are in the lobby, asks for confirmation first.</summary>
    public void OnClickReturn()
    {
        if (OtherHumanPlayer is null)
        {
            SubGameNavigation.ReturnToPark();
            return;
        }
        leaveQuestion = UIManager.Instance.ShowMsgBox(LeaveText, "离开|留下", button =>
        {
            // Buttons are numbered in the order of the text, so 0 is "离开". Any other result keeps
            // the player here.
            if (button is 0) SubGameNavigation.ReturnToPark();
        });
    }

    public void SetPrepareImageColor(bool isGray) => m_PrepareImage?.Color = isGray ? gray : Color.White;

    public void SetInfoTxt(string info) => m_InfoTxt?.Value = info;

    public void SetPrepareObjState(bool isShow) => m_PrepareObj?.IsActive = isShow;

    public void SetStartObjStart(bool isShow) => m_StartObj?.IsActive = isShow;

    public void SetExitObjState(bool isShow) => m_ExitTeamObj?.IsActive = isShow;

    public void SetJoinObjStart(bool isShow) => m_JoinObj?.IsActive = isShow;

    public void SetIsInGame(bool isShow) => m_IsInGame?.IsActive = isShow;

    protected override void OnStart()
    {
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, FormTeamDataUpdate);
        // Create the root of all windows now, so that the Escape key works before the first window opens.
        _ = UIRoot.Instance;
        // Hide all buttons until the server has reported who has which seat.
        foreach (var button in (SceneObject?[])[m_PrepareObj, m_StartObj, m_ExitTeamObj, m_JoinObj, m_IsInGame]) button?.IsActive = false;
        // Calculate the window's layout now, because the size of the seats depends on it.
        Get<UIRect>()!.UpdateLayoutNow();
        // The event only announces later changes, so draw the existing data once by hand.
        FormTeamDataUpdate();
        m_SlotTemplate.Object.IsActive = false;
        // Lobby data from before the join request means that the player is coming back from a
        // game. It is then reported as an exit to the team, and JoinLobby reports no new entry.
        var returns = Lobby.GetHouseGameData() is not null;
        if (returns) Report(TrackPointManager.EVENT_GAME_EXIT_TO_TEAM);
        JoinLobby(returns);
    }

    /// <summary>Shows invitations to other lobbies while the player is waiting in this one.</summary>
    protected override void OnFrame()
    {
        // UIRoot.Front may be null, and then nothing blocks the invitation. A window in front
        // blocks it only if it disallows scene invitations.
        if (!hasEnterGame && !leaveQuestion.IsAlive() && UIRoot.Front is not { AllowsSceneInvitations: false })
            LobbyInvitationPopup.ShowNextInvitation();
    }

    /// <summary>Shows the current state of the lobby, and enters the game if it has started.</summary>
    protected virtual void FormTeamDataUpdate()
    {
        // Another player may come or go while the question is open, so its text is refreshed.
        if (leaveQuestion.IsAlive()) leaveQuestion.txtContent.Value = LeaveText;
        var data = Lobby.GetHouseGameData();
        if (data?.GameData is not { } game) return;
        HostAppInfo.Instance.HouseId = game.HouseUid;
        // If the lobby is for another game, its seats and buttons aren't drawn here, but EnterGame
        // below still runs.
        if (game.Type == (int)m_CurrentType)
        {
            ShowSeats(data.Players, game.SlotNum);
            UpdateButtons();
        }
        EnterGame();
        if (data.KickList.Any(user => user.Account == HostAppInfo.Instance.account)) GameLoader.Instance?.ShowTip("您已被房主移出队伍");
    }

    /// <summary>
    /// Enters the game when it has started. Players without a seat become spectators, if their version of the game supports this.
    /// </summary>
    protected virtual void EnterGame()
    {
        // EnteredSceneUid is kept outside this window. A player who returns to the lobby while
        // their round is still running therefore isn't pulled back into it, but a round with a new
        // scene uid lets them in.
        if (Lobby.GetHouseGameData() is not { GameData: { Phase: Phase.Gaming } game } data
            || hasEnterGame
            || game.SceneUid == Lobby.EnteredSceneUid)
            return;
        if (!Lobby.SelfIsInTeam)
        {
            if (m_CurrentType == GameType.Parkour) return;
            // A maximum of 0 means no upper limit. With a minimum of 5 and a maximum of 0, version
            // 7 may watch; with a maximum of 6, it may not.
            if (data.WatchClientVersionMin > Global.VERSION || data.WatchClientVersionMax is > 0 and < Global.VERSION)
            {
                ShowCannotWatchMessage(game.SceneUid);
                return;
            }
        }
        hasEnterGame = true;
        SoundManager.Instance.Play("begin");
        // Record the round before starting the flow, so that an update arriving meanwhile finds it
        // already entered.
        Lobby.EnteredSceneUid = game.SceneUid;
        GameLoader.Instance?.EnterGameFlowFromFormTeamView();
    }

    private static void Report(string name, string? state = null)
    {
        var fields = new Dictionary<string, string> { ["game_room_id"] = HostAppInfo.Instance.GameRoomId };
        if (state is not null) fields["room_state"] = state;
        TrackPointManager.TrackPoint(name, fields);
    }

    private static void JoinLobby(bool isReturning)
    {
        var host = HostAppInfo.Instance;
        GameService.Instance.OnCSHouseJoin(host.unionId, host.familyID, host.GameRoomId, host.GameId, reply =>
        {
            if (reply.GameData is { } game)
            {
                host.HouseId = game.HouseUid;
                if (!isReturning) Report(TrackPointManager.EVENT_GAME_ENTER, $"{game.Phase}");
            }
            SubGameStateManager.Instance.CallAndroidSubGameLoadSuccess();
        }, (code, _) =>
        {
            // This code gets a tip that doesn't quit. Other failures lead back to the game entry
            // when the tip is confirmed.
            if (code == "OBE-041") GameLoader.Instance?.ShowTipWithOutQuit("当前版本过低，请更新后重新进入");
            // If the connection is lost, another message already tells the player so.
            else if (GameService.Instance.ConnectOk) GameLoader.Instance?.ShowTip("加入游戏失败，请退出重新进入", () => App.QuitToGameEntry());
        });
    }

    private void ShowSeats(IList<HouseGamePlayer> players, int seatCount)
    {
        var template = m_SlotTemplate.Object;
        // Seats are only added, never removed. If the count drops, the loop below hides the
        // surplus ones, and they are reused when it rises again.
        while (m_UIFormTeamPlayerList.Count < seatCount)
            m_UIFormTeamPlayerList.Add(template.CopyTo(template.Parent).Get<UIFormTeamPlayer>()!);
        for (var seat = 0; seat < m_UIFormTeamPlayerList.Count; seat++)
        {
            var view = m_UIFormTeamPlayerList[seat];
            view.Object.IsActive = seat < seatCount;
            // An empty seat gets null. If two players have the same slot, the later one in the
            // list is shown.
            view.SetData(players.LastOrDefault(player => player.SlotId == seat), seat);
        }
        if (template.Parent?.Get<Grid>() is { } grid) FitSeatsIntoWindow(grid, seatCount);
    }

    /// <summary>Makes the seats lower if there are many, and scales them down if they still don't fit.</summary>
    private static void FitSeatsIntoWindow(Grid grid, int seatCount)
    {
        grid.Columns = seatCount <= 4 ? 2 : seatCount <= 9 ? 3 : 4;
        // Rounds up: 7 seats in 3 columns give (7 + 3 - 1) / 3 = 3 rows.
        var rows = (seatCount + grid.Columns - 1) / grid.Columns;
        // There is one gap fewer than there are rows or columns. Adding one gap to the room lets
        // each cell be counted together with its own gap.
        var room = grid.Get<UIRect>()!.Parent!.Actual + grid.Spacing;
        // The parent has no height yet, so a cell size or scale calculated from it would be
        // useless.
        if (room.Y <= grid.Spacing.Y) return;
        // With a height of 1000 and gaps of 20, 2 rows get 1020 / 2 - 20 = 490. For 3 rows the
        // result is 320, which is raised to 400.
        grid.Cell = grid.Cell with { Y = Math.Clamp(room.Y / rows - grid.Spacing.Y, LowestSeat, HighestSeat) };
        var wanted = new Vector2(grid.Columns, rows) * (grid.Cell + grid.Spacing);
        // Those 3 rows want 3 * 420 = 1260 of 1020, so the grid shrinks to about 0.81. It is never
        // enlarged beyond 1.
        var share = MathF.Min(1, MathF.Min(room.X / wanted.X, room.Y / wanted.Y));
        grid.Transform.LocalScale = new Vector3(share, share, 1);
    }

    private void UpdateButtons()
    {
        var isOpen = !Lobby.IsInGame && !Lobby.IsSettlement;
        SetIsInGame(!isOpen);
        // Searching hides the buttons below, but doesn't count as being in a game, so this comes
        // after SetIsInGame.
        isOpen &= !Lobby.IsSearching;
        SetStartObjStart(isOpen && Lobby.SelfIsMaster && Lobby.ParkourIsReady);
        SetJoinObjStart(isOpen && !Lobby.SelfIsInTeam);
        SetExitObjState(isOpen && Lobby.SelfIsInTeam);
        // ParkourIsReady separates this button from the start button, so they never show together.
        // A seated player who is ready but isn't the master sees only the exit button.
        SetPrepareObjState(isOpen && Lobby.SelfIsInTeam && !Lobby.ParkourIsReady);
    }

    private void ShowCannotWatchMessage(long gameSceneUid)
    {
        if (_recordLastSceneId == gameSceneUid) return;
        // If an earlier tip is still open, no second one is stacked on it, but the round still
        // counts as announced.
        if (!_recordLastTipObj.IsAlive()) GameLoader.Instance?.ShowTip("版本差异过大，无法观战。", null, tip => _recordLastTipObj = tip);
        _recordLastSceneId = gameSceneUid;
    }
}
