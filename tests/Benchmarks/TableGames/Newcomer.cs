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
/// A simulated new player, who plays rounds against residents to measure how often they win. Sends messages straight to a park server,
/// without a real client.
/// </summary>
internal abstract class Newcomer : IDisposable
{
    private const double Step = 0.05;

    private readonly FakeTimeProvider time = new(new DateTimeOffset(2026, 6, 1, 8, 0, 0, TimeSpan.Zero));
    private readonly ParkServer park;
    private readonly GameLink link;
    private readonly SubGameType game;
    private SCHouseGameUpdate? lobby;
    private double due;
    private double ping;

    protected Newcomer(SubGameType game)
    {
        this.game = game;
        SynchronizationContext.SetSynchronizationContext(null);
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Gallery.Stage.ContentFolder, kind.AssetPath["Assets/".Length..])));
        park = new ParkServer(new ParkServerOptions { Time = time, RandomSeed = 1, Residents = 12 }, tables);
        park.Failed += Console.WriteLine;
        link = new GameLink(new MemoryConnector(line => _ = park.Serve(line)), time);
        link.Connect("newcomer", 0);
    }

    protected Random Random { get; } = new(1);

    /// <summary>Seconds that the new player spent watching after losing, one entry per round.</summary>
    protected List<double> Watched { get; } = [];

    protected long Uid { get; private set; }

    protected double Now => (time.GetUtcNow() - DateTimeOffset.UnixEpoch).TotalSeconds;

    /// <summary>Plays some rounds, and prints how many the new player won and how long they took.</summary>
    public void Play(int rounds)
    {
        Enter();
        var won = new List<(double Share, double Seconds, int Deeds)>();
        while (won.Count < rounds)
        {
            var began = Now;
            var deeds = 0;
            Run(() => IsRunning);
            while (IsRunning)
            {
                Run(() => !IsRunning || MayAct);
                if (!IsRunning) break;
                var until = Now + ThinkingTime;
                Run(() => !IsRunning || Now >= until);
                if (!IsRunning || !MayAct) continue;
                Act();
                deeds++;
                Run(0.1);
            }
            won.Add((Result, Now - began, deeds));
            Run(8);
            GoOn();
        }
        var times = won.Select(round => round.Seconds).Order().ToList();
        Console.WriteLine(
            $"{game}: {won.Sum(round => round.Share) / rounds:0%} of {rounds} rounds won, {times[0]:0} to {times[^1]:0} s, "
                + $"half of them within {times[rounds / 2]:0} s, {won.Average(round => round.Deeds):0.0} deeds each");
        if (Watched.Count > 0)
            Console.WriteLine($"  out of {Watched.Count} of them {Watched.Average():0} s before the end, at worst {Watched.Max():0} s");
    }

    public void Dispose()
    {
        link.Dispose();
        park.Dispose();
    }

    protected abstract bool IsRunning { get; }

    /// <summary>Whether the new player can act now, for example because it is their turn.</summary>
    protected abstract bool MayAct { get; }

    /// <summary>Seconds that the new player thinks before acting.</summary>
    protected abstract double ThinkingTime { get; }

    /// <summary>The result of the last round: 1 for a win, 0.5 for a draw, 0 for a defeat.</summary>
    protected abstract double Result { get; }

    protected abstract void Act();

    /// <summary>Asks the server for another round.</summary>
    protected abstract void GoOn();

    protected void Hear<T>(string route, Action<T> heard) where T : IMessage<T>, new() => link.On(route, heard);

    protected T? Ask<T>(string route, IMessage message) where T : class, IMessage<T>, new()
    {
        T? reply = null;
        link.Request<T>(route, message, answer => reply = answer, (_, _) => { });
        link.Deliver();
        return reply;
    }

    private void Enter()
    {
        Run(1);
        link.On<SCHouseGameUpdate>("house.game.update", update => lobby = update);
        var login = Ask<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = "newcomer", Password = "secret", NickName = "newcomer" })!;
        Uid = login.User.Uid;
        Ask<SCRoleCreate>("login.role.create", new CSRoleCreate { Avatar = 300001, NickName = "newcomer" });
        Ask<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneType = "park" });
        Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (int)game });
        Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        Ask<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        Run(() => lobby?.GameData.Phase == Phase.Gaming);
        Ask<SCRoomSceneJoin>(
            "game.scene.join", new CSRoomSceneJoin { SceneType = lobby!.GameData.SceneType, SceneUid = lobby.GameData.SceneUid });
    }

    private void Run(double seconds)
    {
        var until = Now + seconds;
        Run(() => Now >= until);
    }

    private void Run(Func<bool> condition)
    {
        due = Now + 900;
        while (!condition())
        {
            if (Now >= ping)
            {
                // Send a sign of life, because the server disconnects clients that are silent for too long.
                ping = Now + 10;
                Ask<SCPing>("gateway.connector.ping", new CSPing());
            }
            if (Now > due) throw new TimeoutException($"{game}: nothing happens any more.");
            time.Advance(TimeSpan.FromSeconds(Step));
            park.RunDueTimers();
            link.Deliver();
        }
    }
}
