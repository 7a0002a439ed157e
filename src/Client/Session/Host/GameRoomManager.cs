/*
 * Carries messages both ways between the lobby and the program around the game, but only when the
 * game was started as a game room. Outgoing reports are turned into JSON and handed to the bridge,
 * which exists only after Init in a game room, so at other times they are dropped. Incoming calls,
 * whose names start with JU, go through Run, which queues them for the main thread.
 * PlatformCompatManager owns the single instance it hands out, calls Init once, and passes on
 * later changes of the screen orientation.
 */
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Client;

/// <summary>Exchanges messages between a mini-game's lobby and the program around the game.</summary>
public sealed class GameRoomManager(PlatformCompatManager platform)
{
    private static readonly JsonSerializerOptions Json = new()
    {
        WriteIndented = true, NewLine = "\n", Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping
    };

    /// <summary>
    /// This is read once, when the manager is created, so a later change of the startup type has no
    /// effect here.
    /// </summary>
    private readonly bool isGameRoom = platform.IsGameRoom();
    /// <summary>
    /// While this is null, the ?. in the reports also skips their arguments, so no JSON is built.
    /// </summary>
    private IGameRoomBridge? bridge;

    public ScreenOrientation ScreenOri { get; private set; }

    public void Init()
    {
        // The orientation comes first, because the bridge receives this object and should find the
        // current value in it.
        ScreenOri = platform.Orientation;
        if (isGameRoom) bridge = new DesktopGameRoom(this);
    }

    /// <summary>
    /// The property names of the anonymous object become the JSON keys, so renaming the slotId
    /// parameter would change the message.
    /// </summary>
    public void TryJoinTeam(string account, int slotId) =>
        ReportPlayerState(account, GameRoomState.PlayerTryJoin, new { isIn = true, slotId, reason = 0 });

    public void JoinTeam(string account) => ReportPlayerState(account, GameRoomState.PlayerIn, new { isIn = true, reason = 0 });

    /// <summary>
    /// Leaving uses the same state as joining, and only isIn tells them apart.
    /// </summary>
    public void LeaveTeam(string account) => ReportPlayerState(account, GameRoomState.PlayerIn, new { isIn = false, reason = 0 });

    public void TryReadyGame(string account) => ReportPlayerState(account, GameRoomState.PlayerTryReady, new { });

    public void ReadyGame(string account) =>
        ReportPlayerState(account, GameRoomState.PlayerReady, new { isReady = true, isInGame = false });

    public void UnReadyGame(string account) =>
        ReportPlayerState(account, GameRoomState.PlayerReady, new { isReady = false, isInGame = false });

    /// <summary>
    /// This is the only report that passes true for isInGame. A null gameRoundId is written as a
    /// JSON null, unlike in GameSettle.
    /// </summary>
    public void StartGame(string account, string? gameRoundId) =>
        ReportPlayerState(account, GameRoomState.PlayerPlaying, new { isPlaying = true, gameRoundId }, true);

    public void EndGame(string account, string? gameRoundId) =>
        ReportPlayerState(account, GameRoomState.PlayerPlaying, new { isPlaying = false, gameRoundId });

    public void GameStateChange(int gameState) => bridge?.OnGameStateChange(GameRoomState.GameState, ToJson(new { gameState }));

    /// <summary>
    /// Flags are sent as 1 or 0 and missing texts as "", so the receiver gets no JSON null for the
    /// round or the killer.
    /// </summary>
    public void GameSettle(
        string? gameRoundId, string account, int rank, int award, int score, bool isEscaped, string? killerId, bool isAI) =>
        bridge?.OnGameStateChange(GameRoomState.GameSettle, ToJson(new
        {
            gameRoundId = gameRoundId ?? "",
            uid = account,
            rank,
            award,
            score,
            isEscaped = isEscaped ? 1 : 0,
            killerId = killerId ?? "",
            isAI = isAI ? 1 : 0,
        }));

    public void OnGameLoadSuccess() => bridge?.OnGameLoadSuccess();

    public void OnVeldLoading() => bridge?.OnVeldLoading();

    public void ShowAppView(bool isShow)
    {
        if (HostAppInfo.Instance.IsInVoiceRoom) bridge?.ShowAppView(isShow);
    }

    /// <summary>
    /// A null list is sent as an empty JSON array, so the receiver gets an array either way.
    /// </summary>
    public void TeamMember(List<string>? memberAccounts) => bridge?.TeamMember(ToJson(memberAccounts ?? []));

    public void SetOrientation(ScreenOrientation orientation) => ScreenOri = orientation;

    public void JUSwitchGame(long gameId) => Run(() => HostAppInfo.Instance.ChangeSubGame(gameId));

    public void JUExitGame() => Run(App.ForceQuitSubGame);

    public void JUExitOB() => Run(App.Quit);

    public void JUJoinGame() => Run(() => GameService.Instance.OnCSHouseGameJoin(-1));

    public void JUEnterRoom(bool isInVoiceRoom) => Run(() => HostAppInfo.Instance.SetVoiceRoomState(isInVoiceRoom));

    public void JUChangeRoomMode(int gameRoomMode) => Run(() => HostAppInfo.Instance.ChangeGameRoomMode(gameRoomMode));

    public void JUReadyGameResult(bool isAllowed) => Run(() =>
    {
        // Team membership is checked when the action runs on the main thread, so a player who has
        // left the team since the call isn't made ready.
        if (isAllowed && FormTeamDataManager.Instance.SelfIsInTeam)
            GameService.Instance.OnCSHouseGameReady(FormTeamDataManager.Instance.TrackGameReady);
    });

    public void JUJoinGameResult(bool isAllowed, int slotId) => Run(() =>
    {
        if (isAllowed) GameLoader.Instance?.JoinGame(slotId);
    });

    public void JUSetBilliardMode(int billiardMode) => Run(() =>
    {
        if (SubGameManager.RealGameType == SubGameType.Billiard)
            GameService.Instance.CSHouseGameChangeModel((DefProto.HouseGame.Types.ModeType)billiardMode);
    });

    private static string ToJson<T>(T data) => JsonSerializer.Serialize(data, Json);

    private void ReportPlayerState<T>(string account, GameRoomState state, T data, bool isInGame = false) =>
        bridge?.OnPlayerStateChange(account, state, ToJson(data), isInGame);

    private void Run(Action action)
    {
        // Calls may come from other threads, while the actions use game objects, so they wait for
        // the worker's next update. Outside a game room they are ignored.
        if (isGameRoom) platform.mainThreadWorker.RunOnMainThread(action);
    }
}
