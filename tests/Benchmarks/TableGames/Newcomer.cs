/*
 * Runs a park server and one simulated player in the same process, joined by an in-memory
 * connection and a clock that moves only inside Run. PlayRounds logs in, starts the game and
 * repeats a cycle: wait until the player can act, let the thinking time pass, act, and note the
 * result when the round ends. Subclasses keep the state of their game through push handlers and
 * supply the decisions. All waiting must go through Run, which also drives the server's timers and
 * delivers messages.
 */
using Client;
using DefProto;
using Google.Protobuf;
using Microsoft.Extensions.Time.Testing;
using Platform;
using Server;
using Tables;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Benchmarks.TableGames;

/// <summary>
/// Measures how often a new player wins against residents. The simulated player sends messages to a park server, without a client.
/// </summary>
internal abstract class Newcomer : IDisposable
{
    private const double SecondsPerStep = 0.05;

    /// <summary>
    /// The server and the link share this clock, so their timers agree and a wait takes only as
    /// long as its computation.
    /// </summary>
    private readonly FakeTimeProvider time = new(new DateTimeOffset(2026, 6, 1, 8, 0, 0, TimeSpan.Zero));
    private readonly ParkServer park;
    private readonly GameLink link;
    private readonly SubGameType game;
    private SCHouseGameUpdate? lobby;
    private double timeoutAt;
    private double nextPingAt;

    protected Newcomer(SubGameType game)
    {
        this.game = game;
        // Without a synchronization context, code that awaits on this thread doesn't post its
        // continuations to a context that would have to be pumped while Run keeps the thread busy.
        SynchronizationContext.SetSynchronizationContext(null);
        var tables = new TableSet();
        // Asset paths start with "Assets/", which is cut off because the content folder takes its
        // place.
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Gallery.Stage.ContentFolder, kind.AssetPath["Assets/".Length..])));
        park = new ParkServer(new ParkServerOptions { Time = time, RandomSeed = 1, Residents = 12 }, tables);
        park.Failed += Console.WriteLine;
        link = new GameLink(new MemoryConnector(line => _ = park.Serve(line)), time);
        link.Connect("newcomer", 0);
    }

    protected Random Random { get; } = new(1);

    /// <summary>How long the new player had to watch the others after each defeat, in seconds.</summary>
    protected List<double> WatchingTimes { get; } = [];

    protected long Uid { get; private set; }

    /// <summary>
    /// Simulated time in seconds. Subclasses multiply it by 1000 to compare it with the server's
    /// timestamps.
    /// </summary>
    protected double Now => (time.GetUtcNow() - DateTimeOffset.UnixEpoch).TotalSeconds;

    /// <summary>Plays some rounds, and prints how many the new player won and how long they took.</summary>
    public void PlayRounds(int roundCount)
    {
        // The round count must be at least 1, since the summary reads the first and the middle
        // entry of the sorted times.
        EnterGame();
        var results = new List<(double Share, double Seconds, int Deeds)>();
        while (results.Count < roundCount)
        {
            var began = Now;
            var actions = 0;
            Run(() => IsRunning);
            while (IsRunning)
            {
                // The round can also end while the player waits or thinks, so both waits stop on
                // that and the state is checked again.
                Run(() => !IsRunning || CanAct);
                if (!IsRunning) break;
                var until = Now + ThinkingTime;
                Run(() => !IsRunning || Now >= until);
                // If the turn has passed during the thinking time, the player doesn't act and
                // waits for the next chance.
                if (!IsRunning || !CanAct) continue;
                TakeNextAction();
                actions++;
                // Gives the server's pushes time to arrive. Otherwise, the next check could still
                // see the state from before the action.
                Run(0.1);
            }
            // The result is read before the next round is requested, because new pushes overwrite
            // the state it comes from.
            results.Add((Result, Now - began, actions));
            Run(8);
            RequestNextRound();
        }
        var times = results.Select(round => round.Seconds).Order().ToList();
        Console.WriteLine(
            $"{game}: {results.Sum(round => round.Share) / roundCount:0%} of {roundCount} rounds won, {times[0]:0} to {times[^1]:0} s, "
                + $"half of them within {times[roundCount / 2]:0} s, {results.Average(round => round.Deeds):0.0} deeds each");
        if (WatchingTimes.Count > 0)
            Console.WriteLine(
                $"  out of {WatchingTimes.Count} of them {WatchingTimes.Average():0} s before the end, at worst {WatchingTimes.Max():0} s");
    }

    public void Dispose()
    {
        link.Dispose();
        park.Dispose();
    }

    protected abstract bool IsRunning { get; }

    /// <summary>Whether the new player can act now, for example because it is their turn.</summary>
    protected abstract bool CanAct { get; }

    /// <summary>How long the new player thinks before acting, in seconds.</summary>
    protected abstract double ThinkingTime { get; }

    /// <summary>The result of the last round: 1 for a win, 0.5 for a draw, 0 for a defeat.</summary>
    protected abstract double Result { get; }

    /// <summary>
    /// Called only right after IsRunning and CanAct have both been found true.
    /// </summary>
    protected abstract void TakeNextAction();

    protected abstract void RequestNextRound();

    protected void AddPushHandler<T>(string route, Action<T> handler) where T : IMessage<T>, new() => link.SetHandler(route, handler);

    /// <summary>
    /// Returns null if the request fails or its reply isn't there after one delivery. It doesn't
    /// advance the clock, so it only suits requests that the server answers at once.
    /// </summary>
    protected T? SendRequest<T>(string route, IMessage message) where T : class, IMessage<T>, new()
    {
        T? reply = null;
        link.Request<T>(route, message, answer => reply = answer, (_, _) => { });
        link.DeliverMessages();
        return reply;
    }

    private void EnterGame()
    {
        Run(1);
        // The handler is set before the player joins, so that it gets the lobby's first update.
        link.SetHandler<SCHouseGameUpdate>("house.game.update", update => lobby = update);
        var login = SendRequest<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = "newcomer", Password = "secret", NickName = "newcomer" })!;
        Uid = login.User.Uid;
        SendRequest<SCRoleCreate>("login.role.create", new CSRoleCreate { Avatar = 300001, NickName = "newcomer" });
        SendRequest<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneType = "park" });
        SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (int)game });
        SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        // As long as no update has come, lobby is null and the comparison is false, so the wait
        // goes on.
        Run(() => lobby?.GameData.Phase == Phase.Gaming);
        SendRequest<SCRoomSceneJoin>(
            "game.scene.join", new CSRoomSceneJoin { SceneType = lobby!.GameData.SceneType, SceneUid = lobby.GameData.SceneUid });
    }

    private void Run(double seconds)
    {
        var until = Now + seconds;
        Run(() => Now >= until);
    }

    /// <summary>
    /// The condition is checked before each step, so a wait that is already over takes no time. In
    /// a step, the clock moves first, then the due timers run, and then the messages are delivered,
    /// including those the timers have just sent.
    /// </summary>
    private void Run(Func<bool> until)
    {
        // Each wait may last 900 simulated seconds, counted anew with every call.
        timeoutAt = Now + 900;
        while (!until())
        {
            if (Now >= nextPingAt)
            {
                // Send a ping regularly, because the server disconnects silent clients.
                nextPingAt = Now + 10;
                SendRequest<SCPing>("gateway.connector.ping", new CSPing());
            }
            if (Now > timeoutAt) throw new TimeoutException($"{game}: nothing happens any more.");
            time.Advance(TimeSpan.FromSeconds(SecondsPerStep));
            park.RunDueTimers();
            link.DeliverMessages();
        }
    }
}
