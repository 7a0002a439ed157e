/*
 * Holds the state of one billiards match and builds it from the server's match data. Init prepares
 * the ball states and waits for that data; OnMatchDataReceived then creates the two teams, marks
 * who is online, sets up the table and subscribes to the messages of the running match. For a
 * player who rejoins, RestoreMatch first puts the balls, the round and the cue back in place.
 * Later messages change only a few stored values, such as CurrentRoundState and CurrentOperator,
 * from which properties like CanOperate and AwaitsPlayer are computed on each read.
 */
using DefProto;
using State = DefProto.Billiards.Types.State;

namespace Client;

/// <summary>The client's side of billiards. It keeps track of the teams, the current turn, and the player who is using the cue.</summary>
[MiniGame(SubGameType.Billiard)]
public sealed partial class SubGameBilliard : SubGameBase
{
    /// <summary>The first client version that tells the server when the balls have stopped.</summary>
    public const int ReconnectVersion = 16;

    /// <summary>
    /// Uids of the match's players who are online, without duplicates and without spectators.
    /// </summary>
    private readonly List<long> netPlayers = [];
    private bool isFirstRound;

    /// <summary>The state of the match when the player joined it.</summary>
    public SCBilliardsDataPush? Data { get; private set; }

    /// <summary>
    /// Becomes true once the match data has been handled. If the match ends before that, OnGameEnd
    /// goes straight to the leave window.
    /// </summary>
    public bool IsGameRunning { get; private set; }

    /// <summary>
    /// True if the player's own uid is not among the players in the match data.
    /// </summary>
    public bool IsSpectator { get; private set; }

    /// <summary>Whether the clients of all players tell the server when the balls have stopped.</summary>
    public bool HasReconnect { get; private set; }

    public Dictionary<long, Team> AllTeams { get; } = [];

    /// <summary>The player's own team, or the first team for spectators.</summary>
    public Team? LeftTeam { get; private set; }

    public Team? RightTeam { get; private set; }

    public string OtherPlayerName { get; private set; } = "";

    public SCBilliardsRoundStatePush? CurrentRoundState { get; private set; }

    public long CurrentShotPlayerUid { get; private set; }

    public bool CurrentIsCombo => CurrentComboCount > 0;

    /// <summary>
    /// Updated only when a turn starts, so it does not change during a shot.
    /// </summary>
    public int CurrentComboCount { get; private set; }

    /// <summary>The player who is using the cue, or 0.</summary>
    public long CurrentOperator { get; private set; }

    public bool IsOperator => CurrentOperator == OwnUid;

    public bool HasOperator => CurrentOperator != 0;

    /// <summary>
    /// While the cue is free this is true for everyone, whoever's turn it is, so callers such as
    /// SpinController check isServer as well.
    /// </summary>
    public bool CanOperate => IsOperator || !HasOperator;

    /// <summary>
    /// False during a teammate's turn, and also while a teammate is using the cue in the player's
    /// own turn.
    /// </summary>
    public override bool AwaitsPlayer =>
        CurrentGameEndData is null && CurrentRoundState is { State: State.Sstarting } round && round.CurPlayerUid == OwnUid && CanOperate;

    /// <summary>
    /// 0 until a round state has arrived. MissedTime compares it with the round in the match data,
    /// so it returns to 0 in the next round. With a playerTime of 30 and a deadline 12,000 ms
    /// ahead, it gives 18.
    /// </summary>
    public long CurrentRoundId => CurrentRoundState?.RoundId ?? 0;

    public int CurrentRoundTeamId => CurrentRoundState?.CurTeamId ?? 0;

    /// <summary>How many seconds of the current turn had passed before the player joined the match.</summary>
    internal float MissedTime => Data is { IsReconnect: true, Round: { } met } && met.Id == CurrentRoundId
        ? Table.playerTime - (met.Deadline - TimeUtil.GetServerTimeStampToMilliseconds()) / 1000f
        : 0;

    public Team? CurrentRoundTeam => GetTeamById(CurrentRoundTeamId);

    public int OnlinePlayerCount => netPlayers.Count;

    /// <summary>The latest ball positions from the client that simulates the shot, in the order of the ball numbers.</summary>
    internal BallState[] allBallsState { get; } = new BallState[BallTable.Count];

    /// <summary>Whether the final ball positions of the last shot have arrived.</summary>
    internal bool HasFinalBalls { get; set; }

    private static long OwnUid => DataManager.Instance.uid;

    private static BilliardGameManager Table => BilliardGameManager.Instance;

    protected override string GiftStage => "Assets/Art_MiniGame/Content/Billiard/Gift/Prefabs/GiftStage.prefab";

    public override void Init()
    {
        // Slots for which the server has sent nothing must not look like balls out of play, so
        // each starts with ballActive set.
        Array.Fill(allBallsState, new BallState { ballActive = true });
        var events = EventDispatcher.Instance;
        events.AddListener<SCBilliardsDataPush>(EventType.BilliardGameDataPush, OnMatchDataReceived);
        events.AddListener<SCBilliardsEnd>(EventType.BilliardGameEnd, OnGameEnd);
    }

    /// <summary>
    /// Checked every frame, because the window has to wait for permission, for running gifts and
    /// for a short delay that is counted down here.
    /// </summary>
    public override void Update(float deltaTime) => OpenLeaveWindowWhenAllowed();

    public Team? GetTeamById(int teamId) => AllTeams.GetValueOrDefault(teamId);

    /// <summary>
    /// Null for spectators, who belong to no team.
    /// </summary>
    public Team? GetTeamByMember(long uid) => AllTeams.Values.FirstOrDefault(team => team.IsMember(uid));

    public bool IsSelfTeam(int teamId) => GetTeamById(teamId)?.IsMember(OwnUid) == true;

    public bool IsMatch2V2() => AllTeams.Values.Any(team => team.PlayerUids.Count >= 2);

    public DefProto.Billiards.Types.Player? GetPlayerInfo(long uid) => Data?.Players.Values.FirstOrDefault(player => player.Uid == uid);

    /// <summary>
    /// Relies on the players in the match data being keyed by uid.
    /// </summary>
    public bool IsTablePlayer(long uid) => Data?.Players.ContainsKey(uid) == true;

    /// <summary>
    /// The player's own uid counts as online even if it is not in netPlayers.
    /// </summary>
    public bool IsPlayerOnline(long uid) => uid == OwnUid || netPlayers.Contains(uid);

    protected override void OnInitDebugPanel()
    {
        base.OnInitDebugPanel();
        RegisterDebugAction("投降", () => GameService.Instance.ExitSubGame(GameType));
        foreach (var ping in new[] { 50, 150, 400, 1100 })
            RegisterDebugAction($"ping value = {ping}", () => HeartBeatManager.Instance.DebugSetPingValue(ping));
    }

    private void OnMatchDataReceived(SCBilliardsDataPush push)
    {
        // Handling the data again would add each player to their team twice and subscribe all
        // handlers a second time, so repeats are only reported.
        if (Data is not null)
        {
            TrackPointManager.ReportInfoMsg(
                "BilliardMultiPush", $"first: {Data}; current: {push}; now: {TimeUtil.GetServerTimeStampToMilliseconds()}");
            return;
        }
        // Stays null if the player is not in the match, which makes them a spectator below.
        var own = push.Players.Values.FirstOrDefault(player => player.Uid == OwnUid)?.TeamId;
        var ids = push.Players.Values.Select(player => player.TeamId).Distinct().ToList();
        // Everything below needs exactly two teams. Leaving before Data is set means that no match
        // handler has been subscribed.
        if (ids.Count != 2)
        {
            SubGameManager.Instance.NoticeAndQuit("游戏加载错误");
            return;
        }
        // Must be set before the calls below, because OnPlayerOnline and GetPlayerInfo look up
        // players in it.
        Data = push;
        // One older client is enough to turn this off: versions 16 and 15 give false.
        HasReconnect = push.Players.Values.All(player => player.UserVersion >= ReconnectVersion);
        IsSpectator = own is null;
        foreach (var id in ids) AllTeams[id] = new Team { TeamId = id };
        foreach (var player in push.Players.Values)
        {
            var team = AllTeams[player.TeamId];
            team.PlayerUids.Add(player.Uid);
            if (player.IsLeader) team.LeaderUid = player.Uid;
        }
        LeftTeam = AllTeams[own ?? ids[0]];
        RightTeam = AllTeams.Values.First(team => team != LeftTeam);
        foreach (var player in push.Players.Values)
            if (player.IsOnline) OnPlayerOnline(player.Uid);
        OtherPlayerName = RightTeam.PlayerUids is [var only] ? GetPlayerInfo(only)?.Nickname ?? "" : "对手";
        World.Current.FindFirst<SpawnBallsScript>()?.CreateMatch((int)push.RandSeed);
        Table.gameControllerScript?.SetPlayerInfo();
        Table.gameControllerScript?.HideJoinGameTip();
        // Comes after the teams and the match have been created, because it needs LeftTeam and the
        // balls on the table.
        if (push.IsReconnect) RestoreMatch(push.Round ?? new DefProto.Billiards.Types.Round());
        isFirstRound = true;
        IsGameRunning = true;
        SubscribeToMatchEvents();
        FormTeamDataManager.Instance.TrackPointGameStart();
    }

    /// <summary>Shows the current state of the table to a player who joins in the middle of a match.</summary>
    private void RestoreMatch(DefProto.Billiards.Types.Round round)
    {
        StoreBallStates(round.Balls);
        for (var i = 0; i < Table.balls.Length; i++)
        {
            if (allBallsState[i].IsUndefined()) continue;
            var ball = Table.balls[i];
            // Speeds are cleared so that a ball caught in motion is put down at rest.
            ball.ApplyReceivedState(allBallsState[i] with { velocity = default, angleVelocity = default });
            if (allBallsState[i].ballActive) continue;
            // Ball 0 is the white ball. It gets a new position when out of play, while other balls
            // are taken off the table.
            if (i == 0) Table.cueController?.getNewWhiteBallPosition(true);
            else ball.DisableByServer();
        }
        if (GetPlayerInfo(LeftTeam!.PlayerUids.FirstOrDefault()) is { } first)
        {
            if (first.BallType != DefProto.Billiards.Types.Ball.Types.Type.Unknown)
                Table.cueController?.checkBallsTypes1(first.BallType == DefProto.Billiards.Types.Ball.Types.Type.SolidsBall);
            Table.ballsStriked = first.IsShotDone;
        }
        // Only a turn that is just starting is replayed. Otherwise CurrentRoundState stays as it
        // is until the next message from the server.
        if (round.State == State.Sstarting)
        {
            OnRoundStateReceived(
                new SCBilliardsRoundStatePush
                {
                    State = round.State,
                    CurPlayerUid = round.CurPlayerUid,
                    RoundId = round.Id,
                    CurCombats = round.ComboTimes,
                    CurTeamId = round.CurTeamId
                });
        }
        if (round.Cue is not { } cue || Table.cueController is not { } controller) return;
        // A rotation of all zeros, or a position with Z 0 below, is taken as not set, so the cue
        // keeps its place.
        if (cue.Rotation is { } turn && turn is not { X: 0, Y: 0, Z: 0 }) controller.OnRotateCue(turn);
        if (cue.Position is { Z: not 0 } place) controller.OnMoveCue(place);
        if (cue.TargetPoint is { } spin) controller.OnShotPositionChange(spin);
    }

    private void StoreBallStates(IList<DefProto.Billiards.Types.Ball> balls)
    {
        // The place in the list is the ball's number. A message with 3 balls changes only entries
        // 0 to 2, and a ball without a Transform keeps its last state.
        for (var i = 0; i < Math.Min(balls.Count, allBallsState.Length); i++)
            if (balls[i].Transform is { } pose) allBallsState[i] = BallState.FromMessage(pose, balls[i].IsFinished);
    }
}
