/*
 * Keeps a chessboard's two seats and its pieces in step with the server. Each state push goes
 * through OnServicePush, which first lets players leave, then seats new ones, and finally updates
 * the pieces. Seating the local player also registers the board with the park controller and opens
 * the view from above; leaving undoes both. When players join the scene, the stored state is
 * applied again, so seats whose player was still missing are filled then.
 */
using DefProto;

namespace Client;

/// <summary>A chessboard in the park, with two seats. It doesn't check any rules, so players can put pieces wherever they like.</summary>
[Rides(FacilityType.Tchessboard, EventType.ParkGobangStateUpdate, IsInGuide = true)]
public sealed partial class Gobang : AdvanceComponent, IHasInteractiveTip, IRide<ChessboardState>
{
    public const int WhiteSlotID = 0;
    public const int BlackSlotID = 1;

    /// <summary>The ID of the chessboard on the server.</summary>
    public int ID;

    /// <summary>The height of the board's surface above the ground, in units.</summary>
    public float BoardSurfaceHeight = 0.98f;
    public float GridSize = 0.125f;

    private SceneParkController? sceneController;
    /// <summary>
    /// Where each player stood before sitting down. EndPlaying falls back on this if the board has
    /// no leave position.
    /// </summary>
    private Vector3 whitePlayerEnterPos;
    private Vector3 blackPlayerEnterPos;

    /// <summary>
    /// Each part is looked up at its first use and then kept. FindPart throws if it is missing.
    /// </summary>
    public SceneObject WhiteSlot => field ??= FindPart("Gobang4");

    public SceneObject BlackSlot => field ??= FindPart("Gobang4 (1)");

    public SceneObject CameraHook => field ??= FindPart("CameraHook");

    public SceneObject BoardColliderGO => field ??= FindPart("BoardCollider");

    public SceneObject GiftEffectHook => field ??= FindPart("Admire");

    [NotASetting]
    public Player? WhitePlayer { get; private set; }

    [NotASetting]
    public Player? BlackPlayer { get; private set; }

    public IEnumerable<(SceneObject Thing, string Type)> Tips =>
        [(WhiteSlot, Global.TAG_GobangSlot), (BlackSlot, Global.TAG_GobangSlot), (BoardColliderGO, Global.TAG_GobangBoard)];

    /// <summary>Whether a gift from one player to the other is still visible.</summary>
    public bool HasGifts => GiftEffectHook.Children.Any(gift => !gift.IsDying);

    private SceneParkController? Controller => sceneController ??= SceneMan.Instance.GetCurrentSceneController<SceneParkController>();

    public bool IsWhiteSide(SceneObject slot) => slot == WhiteSlot;

    /// <summary>
    /// The dictionary is keyed by board ID. If it has no entry for this board, the seats and pieces
    /// stay unchanged.
    /// </summary>
    public void OnServicePush(IDictionary<int, ChessboardState> states)
    {
        if (!states.TryGetValue(ID, out var state)) return;
        // Here 0 stands for an empty seat.
        var white = state.PlayerId.TryGetValue(WhiteSlotID, out var uid) ? uid : 0;
        var black = state.PlayerId.TryGetValue(BlackSlotID, out uid) ? uid : 0;
        // Both exits come before the entries, because a seat is filled only when it is null. If
        // player 7 sits on white and the state names 9, then 7 leaves here and 9 sits down below.
        if (WhitePlayer is { } oldWhite && oldWhite.playerData.uid != white) PlayerExitGobang(oldWhite, true);
        if (BlackPlayer is { } oldBlack && oldBlack.playerData.uid != black) PlayerExitGobang(oldBlack, false);
        if (white != 0 && WhitePlayer is null) PlayerEnterGobang(white, true);
        if (black != 0 && BlackPlayer is null) PlayerEnterGobang(black, false);
        UpdateChessmanOnBoard(state.Pieces);
    }

    public void PlayerEnterGobang(long uid, bool isWhite)
    {
        // The player may not be in the scene yet. The seat then stays null, and the next push or
        // join event tries again.
        if (GameManager.Instance.GetPlayer(uid) is not { } player) return;
        var slot = isWhite ? WhiteSlot : BlackSlot;
        // Store the position before SitDown, while the player is still standing.
        if (isWhite) (WhitePlayer, whitePlayerEnterPos) = (player, player.Transform.Position);
        else (BlackPlayer, blackPlayerEnterPos) = (player, player.Transform.Position);
        GameManager.Instance.mainUI?.GetInteractiveTip(slot)?.Ban(true);
        player.SitDown((slot.Find("sit") ?? slot).Transform);
        player.PlayingGobang = this;
        if (player is SelfPlayer self) StartPlaying(self);
        CheckVoiceRoom();
    }

    public void PlayerExitGobang(Player player, bool isWhite)
    {
        // Free the seat before the check for a living player below, so that it also becomes
        // available when the player's object is already gone.
        if (isWhite) WhitePlayer = null;
        else BlackPlayer = null;
        GameManager.Instance.mainUI?.GetInteractiveTip(isWhite ? WhiteSlot : BlackSlot)?.Ban(false);
        // Only a local player in the opposite seat gets to see that the opponent has left.
        if ((isWhite ? BlackPlayer : WhitePlayer) is { isSelf: true }) player.ShowLeftMessage();
        if (!player.IsAlive()) return;
        player.GetUp();
        player.PlayingGobang = null;
        if (player is SelfPlayer self) EndPlaying(self, isWhite);
    }

    /// <summary>Joins the opponent's voice room, unless the player is already in a voice room.</summary>
    public void CheckVoiceRoom()
    {
        if (VoiceRoomManager.Instance.IsInVoiceMainRoom) return;
        if (WhitePlayer is { isSelf: true } && BlackPlayer is { } black) TryJoinOtherPlayerVoiceRoom(black.playerData.uid);
        else if (BlackPlayer is { isSelf: true } && WhitePlayer is { } white) TryJoinOtherPlayerVoiceRoom(white.playerData.uid);
    }

    public void TryJoinOtherPlayerVoiceRoom(long uid)
    {
        var data = DataManager.Instance;
        // Neither player may have banned the other.
        if (!data.banList.Contains(uid) && !data.byBanList.Contains(uid))
            GuestVoiceManager.Instance.RequestJoinGuestRoom(null, uid, false, true);
    }

    /// <summary>
    /// SetCameraViewRot moves the hook, and computes each new pose from these first values.
    /// Starting from the current pose would add up the offsets and turns.
    /// </summary>
    protected override void OnStart() =>
        (OriginCameraViewPos, OriginCameraViewRot) = (CameraHook.Transform.LocalPosition, CameraHook.Transform.LocalRotation);

    /// <summary>
    /// OnDisable removes all these listeners, so a board that is enabled again doesn't handle
    /// events twice.
    /// </summary>
    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener<IDictionary<int, ChessboardState>>(EventType.ParkGobangStateUpdate, OnServicePush);
        EventDispatcher.Instance.AddListener<SCChessboardSyncPush>(EventType.ParkGobangChessmanUpdate, UpdateChessmanOnHandle);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    private SceneObject FindPart(string name) =>
        Object.Find(name) ?? throw new InvalidOperationException($"The chessboard {Object.Name} has no \"{name}\".");

    private void StartPlaying(SelfPlayer self)
    {
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_TRACK, ("track_name", "chess_play"));
        // Must be set before EnterBoardView runs, which refuses a seated player any board other
        // than this one.
        if (Controller is { } park) park.SelfPlayGobang = this;
        self.RunAfter(0, () =>
        {
            // By the time this runs, the player may have got up again or the board may be gone.
            if (IsAlive && self.PlayingGobang == this) self.EnterBoardView(this);
        });
    }

    private void EndPlaying(SelfPlayer self, bool isWhite)
    {
        // QuitPlayGobang leaves the waiting flag set when its request succeeds, so it is reset
        // here. Otherwise, the player couldn't quit the next game.
        if (Controller is { } park) (park.SelfPlayGobang, park.IsWaitingGobangQuitResponse) = (null, false);
        var exit = Object.Find(isWhite ? "WhiteLeavePos" : "BlackLeavePos");
        // Walking is paused while the player is put elsewhere, and goes on when the returned
        // delegate is called.
        var continueWalk = self.PauseWalk();
        self.ForceSetPosition(self.FindStandingPlace(exit?.Transform.Position ?? (isWhite ? whitePlayerEnterPos : blackPlayerEnterPos)));
        continueWalk();
        if (!self.IsInBoardView) return;
        // Close the window first, because ExitBoardView forgets the reference to it.
        if (self.GobangOpView.IsAlive()) self.GobangOpView.Close();
        self.ExitBoardView();
    }

    public static IEnumerable<long> GetRiderUids(ChessboardState state) => state.PlayerId.Values;

    /// <summary>Seats players who appear in the park after the server has assigned their seats.</summary>
    private void OnPlayerJoinScene(List<Player> players) => OnServicePush(ParkDataManager.Instance.GobangStates);

    private void OnPlayerExitScene(List<Player> players)
    {
        // Goes through PlayerExitGobang rather than just clearing the seat, so that the seat's tip
        // is enabled again.
        if (WhitePlayer is { } white && players.Contains(white)) PlayerExitGobang(white, true);
        if (BlackPlayer is { } black && players.Contains(black)) PlayerExitGobang(black, false);
    }
}
