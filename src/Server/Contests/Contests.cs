using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>
/// The contests that are held in the woods: the host opens one, teams form, and from the start on it runs by itself up to
/// the losers' punishment, which the host ends. There is one at a time for the woods and the stage together.
/// </summary>
public sealed partial class Contests : Feature
{
    internal const int MostMates = 6;
    internal const int FewestMates = 3;
    private const int FewestTeams = 2;
    private const string FirstKept = "first contest";

    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(200);
    private static readonly TimeSpan StartTime = TimeSpan.FromSeconds(10);

    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");
    private static readonly Refusal NotNow = new("OBE-113", "that is not possible at this point");
    private static readonly Refusal TooFewTeams = new("OBE-114", "可参与队伍太少，无法开始");
    private static readonly Refusal TooOften = new("OBE-120", "teams have just been formed", "大家刚刚才组好队，过一会儿再换吧");

    private readonly Dictionary<Game.Types.Type, ContestRules> kinds = [];

    /// <summary>How often teams may be sent apart before they have played, for another game or another host.</summary>
    private readonly RateLimit<long> changes;

    /// <summary>How often those elsewhere in the park read that teams form.</summary>
    private readonly RateLimit<long> calls;

    /// <summary>How often those who wait read that too few are there.</summary>
    private readonly RateLimit<long> shortages;
    private Phase phase = Phase.End;
    private ContestRules? rules;
    private GameReadyData? ready;
    private GameStartData? start;
    private GameResultData? result;
    private List<ContestTeam> standing = [];

    /// <summary>When the phase began. Who needs more time than that, <see cref="IsBusy"/> knows.</summary>
    private DateTimeOffset since;

    private long lastId;

    public Contests(ParkServer server) : base(server)
    {
        songs = new ShuffledPhrases(server.Random, Songs);
        changes = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(2), atOnce: 5);
        terms = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(10), atOnce: 2);
        calls = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 4);
        shortages = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 1);
        last = server.Accounts.Load<Activity>(AccountStore.Park, FirstKept)?.Type ?? default;
        server.Clock.Every(StepTime, Step);
    }

    /// <summary>All kinds, in the order in which residents open them.</summary>
    public IEnumerable<ContestRules> Kinds => kinds.Values.OrderBy(kind => kind.Type);

    /// <summary>The kind that is being played at this moment, or none.</summary>
    internal ContestRules? Playing => phase == Phase.Gaming ? rules : null;

    /// <summary>Somebody's team counts on them now.</summary>
    internal bool IsBound(Player player) => phase is not (Phase.End or Phase.Ready) && FindTeam(player) is not null;

    /// <summary>Somebody hosts a contest or has a team in it, and other players than these are there for it.</summary>
    internal bool Needs(Resident resident, IEnumerable<Player> company) =>
        (IsHost(resident) || FindTeam(resident) is not null) && Visitors.Except(company).Any();

    /// <summary>The teams of a game, the best one first. Who is ahead stays it until another has more.</summary>
    internal IReadOnlyList<ContestTeam> Standing => standing;

    /// <summary>How long it has been played.</summary>
    internal TimeSpan Elapsed => TimeSpan.FromMilliseconds(Server.Clock.Milliseconds - (start?.StartTime ?? 0));

    /// <summary>The host moves a contest on.</summary>
    [Route("room.game.control")]
    public Answer<SCGameControl> Control(Player player, Scene scene, CSGameControl request)
    {
        if (!IsHost(player)) return NotTheHost;
        var refusal = (phase, request.GameEvent) switch
        {
            (Phase.End, Phase.Ready) => Open(request.GameType),
            (Phase.Ready, Phase.Start) => Start(),
            (Phase.Ready, Phase.End) => changes.TryTake(AccountStore.Park) ? End() : TooOften,
            (Phase.Show, Phase.Ready) => Reopen(),
            _ => NotNow,
        };
        return refusal is null ? new SCGameControl() : refusal;
    }

    /// <summary>Whoever comes in learns how things stand.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (IsPlace(scene))
        {
            Arrive(player);
            if (phase == Phase.Gaming) Server.Get<Orchard>().PutAside([player]);
            ChooseHost();
            scene.Info.HostPlayerUid = host?.Uid ?? 0;
            player.Push("room.team.update_push", new SCTeamInfo { Teams = { teams.Values } });
            player.Push("room.game.update_push", Describe(player));
            TellIfLate(player);
        }
        else
        {
            player.Push("room.park.activity_push", DescribeToOthers());
        }
    }

    /// <summary>What is on in the woods and at the stage, in words.</summary>
    internal string News()
    {
        var contest = phase switch
        {
            Phase.End => $"下一场是{Next.Name}",
            Phase.Ready => $"{rules!.Name}正在组队",
            _ => $"{rules!.Name}火热进行中",
        };
        var stage = Server.Get<Stages>().IsOpen ? "🎤 星光舞台：正在演出，谁都可以上去唱！" : "🎤 星光舞台：想唱歌，跟森林广场的主持人说一声“上舞台”。";
        return $"🌲 森林广场：{contest}，点“传送”就能去。\n\n{stage}";
    }

    internal void Add(ContestRules kind) => kinds.Add(kind.Type, kind);

    /// <summary>The stage has opened or closed.</summary>
    internal void OnStage()
    {
        sentOff.Clear();
        Gather();
        TellOthers();
    }

    /// <summary>Tells those elsewhere in the park that teams form, or that the stage is open.</summary>
    private void TellOthers() =>
        Server.Push(
            Server.Players.Where(player => player.Scene is { } scene && !IsPlace(scene)), "room.park.activity_push", DescribeToOthers());

    private Scene FindPlace(string type) =>
        Server.Get<Scenes>().All.FirstOrDefault(scene => scene.Type == type && scene.IsPublic)
            ?? Server.Get<Scenes>().Open(type, isPublic: true);

    internal static bool IsPlace(Scene? scene) => scene?.Type is "main" or "stage";

    private SCSceneActivityUpdate DescribeToOthers() => new()
    {
        ActivityData = new Activity
        {
            Type = rules?.Type ?? Game.Types.Type.Unknown, Phase = phase, StageState = Server.Get<Stages>().State
        },
    };

    private SCGameUpdate Describe(Player player)
    {
        var update = new SCGameUpdate { GameEvent = phase };
        if (phase == Phase.End) return update;
        if (ready is not null) update.ReadyData = ready;
        if (start is not null) update.StartData = start;
        if (result is not null && phase is Phase.Result or Phase.Show) update.ResultData = result;
        if (phase == Phase.Show) update.ShowData = DescribeShow(player);
        return update;
    }

    private void Enter(Phase next)
    {
        phase = next;
        since = Server.Clock.Now;
        if (next == Phase.Gaming) Server.Get<Orchard>().PutAside([.. Visitors, .. Server.Get<WoodsResidents>().All]);
        else Server.Get<Orchard>().GiveBack();
        Gather();
        PushState();
        if (next is Phase.End || (next is Phase.Ready && calls.TryTake(AccountStore.Park))) TellOthers();
    }

    private void PushState()
    {
        foreach (var player in Visitors) player.Push("room.game.update_push", Describe(player));
    }

    private void Step()
    {
        LookRound();
        if (visits.Count == 0)
        {
            Abandon();
            return;
        }
        TakeTurns();
        ChooseHost();
        var now = Server.Clock.Milliseconds;
        switch (phase)
        {
            case Phase.End when host is not (null or Resident)
                && Server.Clock.Now - hostSince > MostIdle && HasHad(host, MostIdle) && !IsInTalk(host):
                HandOn();
                break;
            case Phase.Start when now >= start!.StartTime:
                Begin();
                break;
            case Phase.Ready or Phase.Start:
                FormTeams();
                break;
            case Phase.Gaming:
                Play();
                if (IsOver(now)) Finish();
                break;
            case Phase.Result when now >= result!.ShowStartTime:
                BeginShow();
                break;
            case Phase.Show:
                PlayShow();
                break;
        }
        Sing();
        if (host is Resident) Lead();
    }

    private Refusal? Open(Game.Types.Type type)
    {
        if (!kinds.TryGetValue(type, out rules)) return NotNow;
        // The next evening begins with another kind.
        if (lastId == 0) Server.Accounts.Save(AccountStore.Park, FirstKept, new Activity { Type = type });
        (start, result, isAsked, last) = (null, null, false, type);
        AddTeams();
        Prepare();
        Enter(Phase.Ready);
        return null;
    }

    private void Prepare()
    {
        ready = new GameReadyData { Id = ++lastId, TeamsNum = teams.Count, GameSceneId = FindPlace("main").Uid, GameType = rules!.Type };
        rules.Prepare(ready);
    }

    private Refusal? Start()
    {
        if (!CanBegin) return TooFewTeams;
        var begin = Server.Clock.Now + StartTime;
        start = new GameStartData
        {
            Id = ready!.Id,
            StartTime = begin.ToUnixTimeMilliseconds(),
            EndTime = (begin + rules!.Length).ToUnixTimeMilliseconds(),
            ServerCurTime = Server.Clock.Milliseconds,
        };
        Enter(Phase.Start);
        Explain();
        return null;
    }

    private bool CanBegin => teams.Values.Count(team => team.Players.Count >= FewestMates) >= FewestTeams;

    /// <summary>The punishment is over; the teams stay together for the next round.</summary>
    private Refusal? Reopen()
    {
        Prepare();
        Enter(Phase.Ready);
        return null;
    }

    private Refusal? End()
    {
        Clear();
        Enter(Phase.End);
        return null;
    }

    /// <summary>Nobody is there any more.</summary>
    private void Abandon()
    {
        (host, idled, owedUntil) = (null, default, default);
        if (phase != Phase.End) End();
        Server.Get<Stages>().Switch(false);
    }

    private void Clear()
    {
        teams.Clear();
        (rules, ready, start, result) = (null, null, null, null);
    }
}
