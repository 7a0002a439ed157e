using DefProto;
using Tables;
using Color = DefProto.Color;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Server;

/// <summary>One race on one course, and with the same runners as many as they like.</summary>
internal sealed class Race : IOccupation
{
    private const int PlainGift = 100002;
    private const int QuickGift = 100005;
    private const int Blessing = 100008;

    /// <summary>A resident has the goddess bless a mate who has fallen so often. That lasts for the whole race.</summary>
    private const int ManyFalls = 3;

    /// <summary>A runner's last steps may be told all at once.</summary>
    private const float Late = 10;

    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(100);

    /// <summary>From the park the clients have to load the scene first.</summary>
    private static readonly TimeSpan LongSetup = TimeSpan.FromSeconds(9);
    private static readonly TimeSpan ShortSetup = TimeSpan.FromSeconds(7);
    private static readonly TimeSpan QuickTime = TimeSpan.FromMinutes(10);

    /// <summary>Who still reads the rules isn't left behind for so long.</summary>
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(25);

    /// <summary>A player this far from where they have been put has set off.</summary>
    private const float FirstSteps = 1;

    private readonly ParkServer server;
    private readonly GameType type;
    private readonly ServerClock.Timer steps;

    /// <summary>Where all runners talk once they have made it.</summary>
    private readonly string room = $"parkour {Guid.NewGuid():N}";
    private long begin;
    private bool hasSetOff;
    private long round;

    public Race(ParkServer server, Scene scene, GameType type, IReadOnlyList<(long Id, IReadOnlyList<Player> Players)> teams)
    {
        (this.server, this.type, Scene) = (server, type, scene);
        // The team with the lower number runs on the first track.
        Teams = [.. teams.OrderBy(team => team.Id).Select((team, index) => new RaceTeam(team.Id, index + 1, team.Players))];
        scene.Get<RaceTrack>().Race = this;
        steps = server.Clock.Every(StepTime, Step);
        foreach (var resident in Runners.Select(runner => runner.Player).OfType<Resident>()) resident.Occupation = this;
    }

    public Scene Scene { get; }

    bool IOccupation.Occupies(Resident resident) => resident.Scene == Scene;

    public IReadOnlyList<RaceTeam> Teams { get; }

    public Course? Course { get; private set; }

    /// <summary>A team has won, or somebody has given up.</summary>
    public bool HasEnded { get; private set; }

    /// <summary>Hears once who has won each race.</summary>
    public Action<RaceTeam?>? Ended { get; init; }

    public bool HasHumanPlayers => Runners.Any(runner => runner is { HasLeft: false, Player: not Resident });

    public IEnumerable<Player> Missing =>
        Runners.Where(runner => runner is { IsAway: true, HasLeft: false, Player.IsCutOff: true }).Select(runner => runner.Player);

    private bool IsFromLobby => type == GameType.ParkourFennikOppose;

    private IEnumerable<Runner> Runners => Teams.SelectMany(team => team.Runners);

    private bool IsRunning => Course is not null && server.Clock.Milliseconds >= begin;

    /// <summary>Whether a runner takes part in what is said in a room: that of all, or of their own team.</summary>
    public bool MayHear(Player player, string asked) => Find(player) is { } runner && (asked == room || asked == RoomOf(TeamOf(runner)));

    /// <summary>Those who can't go on without a runner.</summary>
    public IEnumerable<Player> MatesOf(Player player) =>
        Find(player) is { } runner ? TeamOf(runner).Runners.Where(mate => !mate.IsAway).Select(mate => mate.Player) : [];

    public Runner? Find(Player player) => Runners.FirstOrDefault(runner => runner.Player.Uid == player.Uid);

    public void Begin(bool isAgain)
    {
        Course = Course.Make(server.Random);
        HasEnded = hasSetOff = false;
        round = server.Clock.Milliseconds;
        begin = round + (long)(IsFromLobby ? ShortSetup : LongSetup).TotalMilliseconds;
        foreach (var team in Teams)
        {
            team.Start();
            foreach (var runner in team.Runners)
            {
                runner.Pace = runner.Player is Resident ? new RunnerAI(this, team, runner, server) : null;
                if (runner.Player is not Resident resident) continue;
                if (resident.Scene != Scene) server.Get<Scenes>().Enter(Scene, resident);
                // From the lobby they have come before there was a race.
                runner.IsAway = false;
                runner.Pace!.Place(Course.Start(team.Track, runner.IsBlue));
            }
        }
        var enter = Describe();
        enter.IsRenew = isAgain;
        foreach (var runner in Runners) runner.Player.Push("game.match.enter_push", enter);
        if (IsFromLobby) Scene.Push("room.parkour.start_push", new SCParkourStartPush { BeginTimestamp = begin });
    }

    /// <summary>A runner is on their way, or has logged in again: who sees them come sees them where they belong.</summary>
    public void Expect(Player player)
    {
        if (player is Resident || player.Scene == Scene || Find(player) is not { } runner) return;
        runner.Player = player;
        runner.Before ??= player.Transform;
        player.Transform = runner.Last
            ?? Course.Stand(Course is null ? Course.Waiting(player.Uid) : Course.Start(TeamOf(runner).Track, runner.IsBlue));
        player.Ground = Scene.Type;
    }

    public void Come(Player player)
    {
        if (Find(player) is not { } runner) return;
        runner.IsAway = false;
        if (runner.Checkpoints.Count > 0)
            player.Push("room.machine.state_push", new SCMachineStatePush { ActiveMachineId = { runner.Checkpoints } });
    }

    public void Pause(Runner runner)
    {
        runner.IsAway = true;
        if (runner.Player is Resident) return;
        runner.Last = runner.Player.Transform;
        if (runner.Before is { } before) (runner.Player.Transform, runner.Player.Ground) = (before, "park");
    }

    public void Describe(Player player, SCLogin login)
    {
        // Who was away when it ended has nobody to run with.
        if (Find(player) is not { } runner || (HasEnded && runner.IsAway)) return;
        var team = TeamOf(runner);
        login.SceneInfo = new LoginSceneInfo
        {
            Scene = new DefProto.Scene { SceneType = Scene.Type, Id = Scene.Uid },
            Team = Describe(team),
            Group = new SCGroupPush
            {
                Type = type, State = GroupState.Srunning, GroupId = Scene.Uid, OwnerUid = team.Runners[0].Player.Uid, TeamId = { team.Id }
            },
            MatchEnter = Describe(),
            EnterGameType = type,
        };
    }

    /// <returns>False for who can't have made it.</returns>
    public bool Arrive(Player player)
    {
        if (Find(player) is not { } runner
            || !IsRunning
            || player.Position.Z < Course!.Finish.Z
            || TeamOf(runner).Seen < Course.Finish.Z - Late)
            return false;
        if (runner.HasArrived) return true;
        runner.HasArrived = true;
        CheckFinish(TeamOf(runner));
        return true;
    }

    public void Fall(Player player)
    {
        if (HasEnded || Find(player) is not { } runner || ++runner.Falls != ManyFalls) return;
        var mate = TeamOf(runner).Runners.FirstOrDefault(other => other.Player is Resident)?.Player;
        if (mate is not null && server.Tables.Get<TableGift>()?.Find(Blessing) is { } gift)
            server.Get<Goods>().Hand(mate, Scene, player, gift);
    }

    /// <summary>Without one of its runners a team has lost.</summary>
    public void GiveUp(Player player)
    {
        if (Find(player) is not { HasLeft: false } runner) return;
        var team = TeamOf(runner);
        if (!HasEnded && Course is not null) End(Teams.FirstOrDefault(other => other != team), player.Uid);
        else CheckFinish(team);
    }

    public void Sync(MachineData data)
    {
        data.TimeStamp = server.Clock.Milliseconds;
        Scene.Push("room.machine.sync_push", new SCMachineSyncPush { List = { data } });
    }

    /// <summary>Everybody who is still here goes home.</summary>
    public void Close()
    {
        steps.Stop();
        // A course closes a while after its race; who has run may be elsewhere by then.
        foreach (var resident in Scene.Players.OfType<Resident>().ToList()) server.Get<Residents>().SendHome(resident);
    }

    private RaceTeam TeamOf(Runner runner) => Teams.First(team => team.Runners.Contains(runner));

    private static SCGameTeamInfoPush Describe(RaceTeam team)
    {
        var push = new SCGameTeamInfoPush { TeamId = team.Id, OwnerId = team.Runners[0].Player.Uid };
        foreach (var player in team.Runners.Select(runner => runner.Player))
        {
            var record = player.Describe();
            push.Mate.Add(
                new TeamMate { PlayerId = player.Uid, NickName = record.NickName, Avatar = record.Avatar, Account = player.Account.Name });
        }
        return push;
    }

    private string RoomOf(RaceTeam team) => $"{room} {team.Track}";

    private SCMatchEnterPush Describe()
    {
        var push = new SCMatchEnterPush
        {
            SceneType = Scene.Type,
            SceneId = Scene.Uid,
            ZoneId = { Course?.Parts ?? [] },
            BeginTimestamp = begin,
            CommonChannel = room,
            GameId = round,
        };
        foreach (var team in Teams) push.TeamChannel.Add(team.Id, RoomOf(team));
        foreach (var runner in Runners) push.UserColor.Add(runner.Player.Uid, runner.IsBlue ? Color.Cblue : Color.Cred);
        return push;
    }

    private void Step()
    {
        if (!Scene.HasHumanPlayers || !IsRunning) return;
        // Residents run with the first player.
        hasSetOff |= server.Clock.Milliseconds >= begin + ReadingTime.TotalMilliseconds || Runners.Any(HasSetOff);
        var time = (float)StepTime.TotalSeconds;
        foreach (var runner in Runners)
            if (hasSetOff) runner.Pace?.Step(time);
        foreach (var team in Teams)
        {
            team.Follow(time);
            if (!team.HasFinished) CheckFinish(team);
        }
    }

    private bool HasSetOff(Runner runner) =>
        runner is { HasLeft: false, Player: not Resident }
            && runner.Player.Position.Z > Course.Start(TeamOf(runner).Track, runner.IsBlue).Z + FirstSteps;

    private void CheckFinish(RaceTeam team)
    {
        if (team.HasFinished || !team.IsComplete) return;
        team.HasFinished = true;
        if (!HasEnded) End(team, quitter: 0);
        foreach (var player in Scene.Players) player.Push("room.parkour.finish_push", Describe(team, player));
        // The clients keep the points back until their stars have flown: they have to know of the finish first.
        if (!IsFromLobby && team.Runners is [var one, var other])
            server.Get<LuckyBags>().Ride(one.Player, other.Player, FacilityType.Tparkour);
    }

    /// <summary>That a team has made it, with what the player who hears it may give their own mate.</summary>
    private SCParkourFinishPush Describe(RaceTeam finished, Player player)
    {
        var push = new SCParkourFinishPush { TeamId = finished.Id };
        if (Find(player) is not { } runner || !RoundGifts.AreDue(TeamOf(runner).Runners.Select(mate => mate.Player), player.Uid))
            return push;
        (push.NormalGiftId, push.NormalGiftPrice) = (PlainGift, PriceOf(PlainGift));
        (push.LimitGiftId, push.LimitGiftPrice) = (QuickGift, PriceOf(QuickGift));
        push.CanLimitGift = server.Clock.Milliseconds - begin <= QuickTime.TotalMilliseconds;
        return push;
    }

    private void End(RaceTeam? winner, long quitter)
    {
        HasEnded = true;
        Scene.Push("room.parkour.end_push", new SCParkourEndPush { WinTeamId = winner?.Id ?? 0, QuitId = quitter });
        Ended?.Invoke(winner);
        foreach (var runner in Runners.Where(runner => runner is { IsAway: true, HasLeft: false, Player: not Resident }))
            server.Get<Notices>().Tell(runner.Player.Uid, $"你不在的时候，比赛结束了，{(TeamOf(runner) == winner ? "你们赢了！" : "这次没有赢，下次再来！")}");
    }

    private int PriceOf(int gift) => server.Tables.Get<TableGift>()?.Find(gift)?.Price ?? 0;
}
