using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>
/// Runs the contests in the woods. The host opens a contest, players form teams and play, and the losers are put in prison for a while.
/// </summary>
public sealed partial class Contests : Feature
{
    internal const int MaxTeamSize = 6;
    internal const int MinTeamSize = 3;
    private const int MinTeams = 2;
    private const string FirstContestKey = "first contest";

    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(200);
    private static readonly TimeSpan StartTime = TimeSpan.FromSeconds(10);

    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");
    private static readonly Refusal NotNow = new("OBE-113", "that is not possible at this point");
    private static readonly Refusal TooFewTeams = new("OBE-114", "可参与队伍太少，无法开始");
    private static readonly Refusal TooOften = new("OBE-120", "teams have just been formed", "大家刚刚才组好队，过一会儿再换吧");

    private readonly Dictionary<Game.Types.Type, ContestRules> rulesByType = [];

    /// <summary>Limits how often teams can be dismissed before they have played.</summary>
    private readonly RateLimit<long> dismissalLimit;

    /// <summary>Limits how often players elsewhere in the park are told that teams are forming.</summary>
    private readonly RateLimit<long> announcementLimit;

    /// <summary>Limits how often waiting players are told that more players are needed.</summary>
    private readonly RateLimit<long> shortageLimit;
    private Phase phase = Phase.End;
    private ContestRules? rules;
    private GameReadyData? ready;
    private GameStartData? start;
    private GameResultData? result;
    private List<ContestTeam> rankedTeams = [];

    private DateTimeOffset phaseStart;

    private long lastId;

    public Contests(ParkServer server) : base(server)
    {
        songs = new ShuffledPhrases(server.Random, Songs);
        dismissalLimit = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(2), atOnce: 5);
        nameNoticeLimit = new RateLimit<string>(server.Clock, TimeSpan.FromMinutes(2), atOnce: 1);
        hostingLimit = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(10), atOnce: 2);
        announcementLimit = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 4);
        shortageLimit = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 1);
        lastType = server.Accounts.Load<Activity>(AccountStore.ParkUid, FirstContestKey)?.Type ?? default;
        server.Clock.RunEvery(StepTime, UpdateContest);
    }

    /// <summary>The rules of all contests, in the order in which residents open them.</summary>
    public IEnumerable<ContestRules> AllRules => rulesByType.Values.OrderBy(kind => kind.Type);

    /// <summary>The rules of the game that is being played now, or null.</summary>
    internal ContestRules? Playing => phase == Phase.Gaming ? rules : null;

    /// <summary>Returns whether a player is taking part in a contest, from the countdown to the end of the losers' punishment.</summary>
    internal bool IsInGame(Player player) => phase is not (Phase.End or Phase.Ready) && FindTeam(player) is not null;

    /// <summary>
    /// Returns whether other players need a resident as the host or as a team member. Before a game, other residents can replace them.
    /// </summary>
    /// <param name="invitingPlayers">Players who want the resident to join them elsewhere. They don't count as other players.</param>
    internal bool MustResidentStay(Resident resident, IEnumerable<Player> invitingPlayers) =>
        (IsHost(resident) || FindTeam(resident) is not null) && Visitors.Except(invitingPlayers).Any()
            && !(phase is Phase.End or Phase.Ready && Server.Get<WoodsResidents>().HasSpareResidents);

    /// <summary>The teams in the current game, from best to worst.</summary>
    internal IReadOnlyList<ContestTeam> RankedTeams => rankedTeams;

    /// <summary>How long the current game has been running.</summary>
    internal TimeSpan Elapsed => TimeSpan.FromMilliseconds(Server.Clock.Milliseconds - (start?.StartTime ?? 0));

    /// <summary>Lets the host move the contest on to its next phase.</summary>
    [Route("room.game.control")]
    public Answer<SCGameControl> ChangePhase(Player player, Scene scene, CSGameControl request)
    {
        if (!TryActAsHost(player)) return NotTheHost;
        var refusal = (phase, request.GameEvent) switch
        {
            (Phase.End, Phase.Ready) => OpenContest(request.GameType),
            (Phase.Ready, Phase.Start) => StartCountdown(),
            (Phase.Ready, Phase.End) => dismissalLimit.TryUse(AccountStore.ParkUid) ? CloseContest() : TooOften,
            (Phase.Show, Phase.Ready) => EndPunishment(),
            _ => NotNow,
        };
        return refusal is null ? new SCGameControl() : refusal;
    }

    /// <summary>
    /// Sends the state of the contest to a player who arrives. Players elsewhere in the park only learn its type and phase.
    /// </summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (IsContestScene(scene))
        {
            StartOrContinueVisit(player);
            if (phase == Phase.Gaming) Server.Get<Orchard>().StoreItems([player]);
            ReplaceHostIfNeeded();
            scene.Info.HostPlayerUid = host?.Uid ?? 0;
            player.Push("room.team.update_push", new SCTeamInfo { Teams = { teams.Values } });
            player.Push("room.game.update_push", CreateGameUpdate(player));
            NotifyPlayerWithoutTeam(player);
        }
        else
        {
            player.Push("room.park.activity_push", CreateActivityUpdate());
        }
    }

    /// <summary>Returns the text for the notice board about the next contest and the stage.</summary>
    internal string DescribeForNoticeBoard()
    {
        var contest = phase switch
        {
            Phase.End => $"下一场是{NextRules.Name}",
            Phase.Ready => $"{rules!.Name}正在组队",
            _ => $"{rules!.Name}火热进行中",
        };
        var stage = Server.Get<Stages>().IsOpen ? "🎤 星光舞台：正在演出，谁都可以上去唱！" : "🎤 星光舞台：想唱歌，跟森林广场的主持人说一声“上舞台”。";
        return $"🌲 森林广场：{contest}，点“传送”就能去。\n\n{stage}";
    }

    internal void AddContest(ContestRules contest) => rulesByType.Add(contest.Type, contest);

    /// <summary>Sends the residents to the stage or back to the woods after the stage has opened or closed.</summary>
    internal void OnStageOpenedOrClosed()
    {
        residentsSentOff.Clear();
        GatherResidents();
        PushActivityToOtherScenes();
    }

    /// <summary>Tells players elsewhere in the park that teams are forming, or that the stage is open.</summary>
    private void PushActivityToOtherScenes() =>
        Server.Push(
            Server.Players.Where(player => player.Scene is { } scene && !IsContestScene(scene)), "room.park.activity_push",
            CreateActivityUpdate());

    private Scene FindOrOpenScene(string sceneType) =>
        Server.Get<Scenes>().FindOrOpenScene(0, sceneType, ignoresLimit: true)!;

    internal static bool IsContestScene(Scene? scene) => scene?.Type is "main" or "stage";

    private SCSceneActivityUpdate CreateActivityUpdate() => new()
    {
        ActivityData = new Activity
        {
            Type = rules?.Type ?? Game.Types.Type.Unknown, Phase = phase, StageState = Server.Get<Stages>().State
        },
    };

    private SCGameUpdate CreateGameUpdate(Player player)
    {
        var update = new SCGameUpdate { GameEvent = phase };
        if (phase == Phase.End) return update;
        if (ready is not null) update.ReadyData = ready;
        if (start is not null) update.StartData = start;
        if (result is not null && phase is Phase.Result or Phase.Show) update.ResultData = result;
        if (phase == Phase.Show) update.ShowData = CreateShowData(player);
        return update;
    }

    private void EnterPhase(Phase nextPhase)
    {
        phase = nextPhase;
        phaseStart = Server.Clock.Now;
        if (nextPhase == Phase.Gaming) Server.Get<Orchard>().StoreItems([.. Visitors, .. Server.Get<WoodsResidents>().Present]);
        else Server.Get<Orchard>().ReturnStoredItems();
        GatherResidents();
        PushContestState();
        if (nextPhase is Phase.End || (nextPhase is Phase.Ready && announcementLimit.TryUse(AccountStore.ParkUid)))
            PushActivityToOtherScenes();
    }

    private void PushContestState()
    {
        foreach (var player in Visitors) player.Push("room.game.update_push", CreateGameUpdate(player));
    }

    private void UpdateContest()
    {
        UpdateVisits();
        if (visits.Count == 0)
        {
            OnAllPlayersLeft();
            return;
        }
        Server.Get<WoodsResidents>().ReplaceAbsentResidents();
        LimitHostingTime();
        ReplaceHostIfNeeded();
        var now = Server.Clock.Milliseconds;
        switch (phase)
        {
            case Phase.End when host is not (null or Resident)
                && Server.Clock.Now - hostSince > MaxIdleTime && HasBeenFreeFor(host, MaxIdleTime) && !IsTalkingToOthers(host):
                SwitchToNextHost();
                break;
            case Phase.Start when now >= start!.StartTime:
                BeginGame();
                break;
            case Phase.Ready or Phase.Start:
                FormTeams();
                break;
            case Phase.Gaming:
                UpdateGame();
                if (IsGameOver(now)) FinishGame();
                break;
            case Phase.Result when now >= result!.ShowStartTime:
                BeginPunishment();
                break;
            case Phase.Show:
                UpdatePunishment();
                break;
        }
        UpdateSingers();
        if (host is Resident) RunContestAsResidentHost();
    }

    private Refusal? OpenContest(Game.Types.Type type)
    {
        if (!rulesByType.TryGetValue(type, out rules)) return NotNow;
        // Remember the first contest, so that the server starts with a different one after a restart.
        if (lastId == 0) Server.Accounts.Save(AccountStore.ParkUid, FirstContestKey, new Activity { Type = type });
        (start, result, isChangeRequested, lastType) = (null, null, false, type);
        AddTeams();
        PrepareGame();
        EnterPhase(Phase.Ready);
        return null;
    }

    private void PrepareGame()
    {
        ready = new GameReadyData { Id = ++lastId, TeamsNum = teams.Count, GameSceneId = FindOrOpenScene("main").Uid,
            GameType = rules!.Type };
        rules.AddReadyData(ready);
    }

    private Refusal? StartCountdown()
    {
        if (!CanBegin) return TooFewTeams;
        var gameStart = Server.Clock.Now + StartTime;
        start = new GameStartData
        {
            Id = ready!.Id,
            StartTime = gameStart.ToUnixTimeMilliseconds(),
            EndTime = (gameStart + rules!.Length).ToUnixTimeMilliseconds(),
            ServerCurTime = Server.Clock.Milliseconds,
        };
        EnterPhase(Phase.Start);
        ExplainRules();
        return null;
    }

    private bool CanBegin => teams.Values.Count(team => team.Players.Count >= MinTeamSize) >= MinTeams;

    /// <summary>Ends the losers' punishment. The teams stay together for the next game.</summary>
    private Refusal? EndPunishment()
    {
        PrepareGame();
        EnterPhase(Phase.Ready);
        return null;
    }

    private Refusal? CloseContest()
    {
        ClearContestData();
        EnterPhase(Phase.End);
        return null;
    }

    /// <summary>Ends the contest and closes the stage after the last player has left.</summary>
    private void OnAllPlayersLeft()
    {
        (host, timeWithoutGame, residentHostsUntil) = (null, default, default);
        if (phase != Phase.End) CloseContest();
        Server.Get<Stages>().SetStageOpen(false);
    }

    private void ClearContestData()
    {
        teams.Clear();
        (rules, ready, start, result) = (null, null, null, null);
    }
}
