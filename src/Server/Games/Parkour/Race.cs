using DefProto;
using Tables;
using Color = DefProto.Color;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Server;

/// <summary>A parkour race between two teams. The same runners can race several times, each time on a new course.</summary>
internal sealed class Race : IOccupation
{
    private const int PlainGift = 100002;
    private const int QuickGift = 100005;
    private const int Blessing = 100008;

    /// <summary>Number of falls after which a resident gives their teammate a blessing. It lets the teammate restart at a statue.</summary>
    private const int FallsUntilBlessing = 3;

    /// <summary>Tolerance for a reported arrival at the finish, in units, because recent movements may reach the server late.</summary>
    private const float ArrivalTolerance = 10;

    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(100);

    /// <summary>
    /// Countdown before a race that starts from the park. It's longer than usual because clients have to load the scene first.
    /// </summary>
    private static readonly TimeSpan LongSetup = TimeSpan.FromSeconds(9);
    private static readonly TimeSpan ShortSetup = TimeSpan.FromSeconds(7);
    private static readonly TimeSpan QuickTime = TimeSpan.FromMinutes(10);

    /// <summary>How long residents wait at the start for players who are still reading the rules.</summary>
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(25);

    /// <summary>How far from the starting position players must be to count as running, in units.</summary>
    private const float SetOffDistance = 1;

    private readonly ParkServer server;
    private readonly GameType type;
    private readonly ServerClock.Timer stepTimer;

    /// <summary>Voice room that runners of both teams join at the finish.</summary>
    private readonly string commonVoiceRoom = $"parkour {Guid.NewGuid():N}";
    private long startTime;
    private bool hasSetOff;
    private long gameId;

    public Race(ParkServer server, Scene scene, GameType type, IReadOnlyList<(long Id, IReadOnlyList<Player> Players)> teams)
    {
        (this.server, this.type, Scene) = (server, type, scene);
        // Clients expect the team with the lower id on the first track.
        Teams = [.. teams.OrderBy(team => team.Id).Select((team, index) => new RaceTeam(team.Id, index + 1, team.Players))];
        scene.Get<SceneRace>().Race = this;
        stepTimer = server.Clock.RunEvery(StepTime, UpdateRace);
        foreach (var resident in Runners.Select(runner => runner.Player).OfType<Resident>()) resident.Occupation = this;
    }

    public Scene Scene { get; }

    bool IOccupation.Occupies(Resident resident) => resident.Scene == Scene;

    public IReadOnlyList<RaceTeam> Teams { get; }

    public Course? Course { get; private set; }

    /// <summary>Whether the race is over, because a team has won or a runner has given up.</summary>
    public bool HasEnded { get; private set; }

    /// <summary>Called at the end of each race with the winning team, or null if there is none.</summary>
    public Action<RaceTeam?>? Ended { get; init; }

    public bool HasHumanPlayers => Runners.Any(runner => runner is { HasLeft: false, Player: not Resident });

    public IEnumerable<Player> AwayPlayers =>
        Runners.Where(runner => runner is { IsAway: true, HasLeft: false, Player.IsLoggedOut: true }).Select(runner => runner.Player);

    public bool IsFromLobby => type == GameType.ParkourFennikOppose;

    private IEnumerable<Runner> Runners => Teams.SelectMany(team => team.Runners);

    private bool IsRunning => Course is not null && server.Clock.Milliseconds >= startTime;

    /// <summary>Returns whether a player may use a voice room of this race. There is one for each team and one for everyone.</summary>
    public bool CanJoinVoiceRoom(Player player, string voiceRoom) =>
        FindRunner(player) is { } runner && (voiceRoom == commonVoiceRoom || voiceRoom == GetVoiceRoom(GetTeam(runner)));

    /// <summary>Returns the members of a player's team who are in the race's scene, including the player.</summary>
    public IEnumerable<Player> FindPresentTeamMembers(Player player) =>
        FindRunner(player) is { } runner ? GetTeam(runner).Runners.Where(mate => !mate.IsAway).Select(mate => mate.Player) : [];

    public Runner? FindRunner(Player player) => Runners.FirstOrDefault(runner => runner.Player.Uid == player.Uid);

    public void BeginRace(bool isRematch)
    {
        Course = Course.CreateRandom(server.Random);
        HasEnded = hasSetOff = false;
        gameId = server.Clock.Milliseconds;
        startTime = gameId + (long)(IsFromLobby ? ShortSetup : LongSetup).TotalMilliseconds;
        foreach (var team in Teams)
        {
            team.PrepareForRace();
            foreach (var runner in team.Runners)
            {
                runner.AI = runner.Player is Resident ? new RunnerAI(this, team, runner, server) : null;
                if (runner.Player is not Resident resident) continue;
                if (resident.Scene != Scene) server.Get<Scenes>().Enter(Scene, resident);
                // Mark the resident as present, because residents from a lobby enter the scene before the race exists.
                runner.IsAway = false;
                runner.AI!.SetPosition(Course.GetStartPosition(team.Track, runner.IsBlue));
            }
        }
        var enter = CreateEnterPush();
        enter.IsRenew = isRematch;
        foreach (var runner in Runners) runner.Player.Push("game.match.enter_push", enter);
        if (IsFromLobby) Scene.Push("room.parkour.start_push", new SCParkourStartPush { BeginTimestamp = startTime });
    }

    /// <summary>Puts a runner on the course before they enter the scene, so that others never see them in the wrong place.</summary>
    public void PlaceOnCourse(Player player)
    {
        if (player is Resident || player.Scene == Scene || FindRunner(player) is not { } runner) return;
        runner.Player = player;
        if (player.PositionSceneType == "park") runner.ParkTransform ??= player.Transform;
        player.Transform = runner.LastTransform
            ?? Course.CreateTransform(
                Course is null ? Course.GetWaitingPosition(player.Uid) : Course.GetStartPosition(GetTeam(runner).Track, runner.IsBlue));
        player.PositionSceneType = Scene.Type;
    }

    public void OnPlayerEntered(Player player)
    {
        if (FindRunner(player) is not { } runner) return;
        runner.IsAway = false;
        if (runner.Checkpoints.Count > 0)
            player.Push("room.machine.state_push", new SCMachineStatePush { ActiveMachineId = { runner.Checkpoints } });
    }

    public void MarkAway(Runner runner)
    {
        runner.IsAway = true;
        if (runner.Player is Resident) return;
        runner.LastTransform = runner.Player.Transform;
        if (runner.ParkTransform is { } before) (runner.Player.Transform, runner.Player.PositionSceneType) = (before, "park");
    }

    public void AddLoginDetails(Player player, SCLogin login)
    {
        // Don't take players back to a race that has ended while they were away.
        if (FindRunner(player) is not { } runner || (HasEnded && runner.IsAway)) return;
        var team = GetTeam(runner);
        login.SceneInfo = new LoginSceneInfo
        {
            Scene = new DefProto.Scene { SceneType = Scene.Type, Id = Scene.Uid },
            Team = CreateTeamInfo(team),
            Group = new SCGroupPush
            {
                Type = type, State = GroupState.Srunning, GroupId = Scene.Uid, OwnerUid = team.Runners[0].Player.Uid, TeamId = { team.Id }
            },
            MatchEnter = CreateEnterPush(),
            EnterGameType = type,
        };
    }

    /// <summary>Handles a client's report that its player has reached the finish. Returns whether the player can really be there.</summary>
    public bool TryFinish(Player player)
    {
        if (FindRunner(player) is not { } runner
            || !IsRunning
            || player.Position.Z < Course!.Finish.Z
            || GetTeam(runner).Progress < Course.Finish.Z - ArrivalTolerance)
            return false;
        if (runner.HasArrived) return true;
        runner.HasArrived = true;
        FinishIfAllArrived(GetTeam(runner));
        return true;
    }

    public void CountFall(Player player)
    {
        if (HasEnded || FindRunner(player) is not { } runner || ++runner.Falls != FallsUntilBlessing) return;
        var mate = GetTeam(runner).Runners.FirstOrDefault(other => other.Player is Resident)?.Player;
        if (mate is not null && server.Tables.Get<TableGift>()?.Find(Blessing) is { } gift)
            server.Get<Goods>().DeliverGift(mate, Scene, player, gift);
    }

    /// <summary>Called when a runner gives up. Their team loses, unless the race has already ended.</summary>
    public void GiveUp(Player player)
    {
        if (FindRunner(player) is not { HasLeft: false } runner) return;
        var team = GetTeam(runner);
        if (!HasEnded && Course is not null) EndRace(Teams.FirstOrDefault(other => other != team), player.Uid);
        else FinishIfAllArrived(team);
    }

    public void PushCourseChange(MachineData change)
    {
        change.TimeStamp = server.Clock.Milliseconds;
        Scene.Push("room.machine.sync_push", new SCMachineSyncPush { List = { change } });
    }

    /// <summary>Stops the race and sends the residents in its scene home.</summary>
    public void Close()
    {
        stepTimer.Stop();
        // Send home only the residents who are still here, because the others may be busy elsewhere.
        foreach (var resident in Scene.Players.OfType<Resident>().ToList()) server.Get<Residents>().SendHome(resident);
    }

    private RaceTeam GetTeam(Runner runner) => Teams.First(team => team.Runners.Contains(runner));

    private static SCGameTeamInfoPush CreateTeamInfo(RaceTeam team)
    {
        var push = new SCGameTeamInfoPush { TeamId = team.Id, OwnerId = team.Runners[0].Player.Uid };
        foreach (var player in team.Runners.Select(runner => runner.Player))
        {
            var record = player.CreatePlayerMessage();
            push.Mate.Add(
                new TeamMate { PlayerId = player.Uid, NickName = record.NickName, Avatar = record.Avatar, Account = player.Account.Name });
        }
        return push;
    }

    private string GetVoiceRoom(RaceTeam team) => $"{commonVoiceRoom} {team.Track}";

    private SCMatchEnterPush CreateEnterPush()
    {
        var push = new SCMatchEnterPush
        {
            SceneType = Scene.Type,
            SceneId = Scene.Uid,
            ZoneId = { Course?.Parts ?? [] },
            BeginTimestamp = startTime,
            CommonChannel = commonVoiceRoom,
            GameId = gameId,
        };
        foreach (var team in Teams) push.TeamChannel.Add(team.Id, GetVoiceRoom(team));
        foreach (var runner in Runners) push.UserColor.Add(runner.Player.Uid, runner.IsBlue ? Color.Cblue : Color.Cred);
        return push;
    }

    private void UpdateRace()
    {
        if (!Scene.HasHumanPlayers || !IsRunning) return;
        // Residents start running when the first human player does, or when there has been enough time to read the rules.
        hasSetOff |= server.Clock.Milliseconds >= startTime + ReadingTime.TotalMilliseconds || Runners.Any(HasSetOff);
        var seconds = (float)StepTime.TotalSeconds;
        foreach (var runner in Runners)
            if (hasSetOff) runner.AI?.Update(seconds);
        foreach (var team in Teams)
        {
            team.UpdateProgress(seconds);
            if (!team.HasFinished) FinishIfAllArrived(team);
        }
    }

    private bool HasSetOff(Runner runner) =>
        runner is { HasLeft: false, Player: not Resident }
            && runner.Player.Position.Z > Course.GetStartPosition(GetTeam(runner).Track, runner.IsBlue).Z + SetOffDistance;

    private void FinishIfAllArrived(RaceTeam team)
    {
        if (team.HasFinished || !team.HaveAllArrived) return;
        team.HasFinished = true;
        if (!HasEnded) EndRace(team, quitterUid: 0);
        foreach (var player in Scene.Players) player.Push("room.parkour.finish_push", CreateFinishPush(team, player));
        // Award the points after the finish message. Otherwise, clients would show the new points before the star animation has ended.
        if (!IsFromLobby && team.Runners is [var one, var other])
            server.Get<LuckyBags>().AddRidePoints(one.Player, other.Player, FacilityType.Tparkour);
    }

    /// <summary>
    /// Creates the message that a team has reached the finish. It also offers the player gifts to buy for their teammate.
    /// </summary>
    private SCParkourFinishPush CreateFinishPush(RaceTeam finishedTeam, Player player)
    {
        var push = new SCParkourFinishPush { TeamId = finishedTeam.Id };
        if (FindRunner(player) is not { } runner
            || !RoundGifts.HasGiftRecipient(GetTeam(runner).Runners.Select(mate => mate.Player), player.Uid))
            return push;
        (push.NormalGiftId, push.NormalGiftPrice) = (PlainGift, GetGiftPrice(PlainGift));
        (push.LimitGiftId, push.LimitGiftPrice) = (QuickGift, GetGiftPrice(QuickGift));
        push.CanLimitGift = server.Clock.Milliseconds - startTime <= QuickTime.TotalMilliseconds;
        return push;
    }

    private void EndRace(RaceTeam? winner, long quitterUid)
    {
        HasEnded = true;
        Scene.Push("room.parkour.end_push", new SCParkourEndPush { WinTeamId = winner?.Id ?? 0, QuitId = quitterUid });
        Ended?.Invoke(winner);
        foreach (var runner in Runners.Where(runner => runner is { IsAway: true, HasLeft: false, Player: not Resident }))
            server.Get<Notices>()
                .ShowOrSaveMessage(runner.Player.Uid, $"你不在的时候，比赛结束了，{(GetTeam(runner) == winner ? "你们赢了！" : "这次没有赢，下次再来！")}");
    }

    private int GetGiftPrice(int giftId) => server.Tables.Get<TableGift>()?.Find(giftId)?.Price ?? 0;
}
