using DefProto;
using GameType = DefProto.Game.Types.Type;
using HouseType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>
/// The parkour mini-game, in which two teams of two race over obstacles. Players start it from its lobby, or as a group in the park.
/// </summary>
public sealed class Parkour : MiniGame<ParkourRoom>
{
    internal const string ParkourSceneType = "parkour";

    /// <summary>How long a runner's place in the race is kept after they have lost the connection.</summary>
    private static readonly TimeSpan MaxAwayTime = TimeSpan.FromMinutes(1);

    private readonly List<Race> races = [];

    /// <summary>Limits how often a player may report a change to the course, such as a step onto a switch.</summary>
    private readonly RateLimit<long> machineReportLimit;

    public Parkour(ParkServer server) : base(server, HouseType.Parkour, seats: 4)
    {
        machineReportLimit = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(0.1), atOnce: 300);
        server.Get<Groups>().RegisterGame(GameType.ParkourLocal, StartGroupRace);
        server.Get<Groups>().RegisterGame(GameType.ParkourFree, StartGroupRace);
    }

    internal override bool CanBeWatched => false;

    /// <summary>The even seats form one team, the odd seats the other.</summary>
    internal override int GetTeamOfSeat(int seat) => seat % 2;

    /// <summary>Fills one team first, because players who arrive one after another have usually come together.</summary>
    internal override IEnumerable<int> GetSeatOrder(Lobby lobby) => base.GetSeatOrder(lobby).OrderBy(GetTeamOfSeat);

    [Route("room.parkour.quit")]
    public SCParkourQuit QuitRace(Player player, Scene scene, CSParkourQuit request)
    {
        FindCurrentRace(player)?.GiveUp(player);
        return new SCParkourQuit();
    }

    [Route("room.parkour.end")]
    public Answer<SCParkourEnd> HandleArrivalReport(Player player, Scene scene, CSParkourEnd request) =>
        FindCurrentRace(player)?.TryFinish(player) == true ? new SCParkourEnd() : NotNow;

    [Route("room.parkour.death")]
    public SCParkourDeath HandleFallReport(Player player, Scene scene, CSParkourDeath request)
    {
        FindCurrentRace(player)?.CountFall(player);
        return new SCParkourDeath();
    }

    [Route("room.parkour.renew")]
    public Answer<SCParkourRenew> VoteOnRematch(Player player, Scene scene, CSParkourRenew request) =>
        FindStartedRound(scene)?.TryVoteOnRematch(player, request.Agree) == true ? new SCParkourRenew() : NotNow;

    /// <summary>
    /// Tells all runners about a change to the course, such as a pressed switch. The sender's client also waits for this message.
    /// </summary>
    [Route("room.machine.sync")]
    public Answer<SCMachineSync> RelayCourseChange(Player player, Scene scene, CSMachineSync request)
    {
        if (request.Data is null || FindCurrentRace(player) is not { } race || !IsOwnReport(player, request.Data)
            || !machineReportLimit.TryUse(player.Uid)) return NotNow;
        race.PushCourseChange(request.Data);
        return new SCMachineSync();
    }

    /// <summary>
    /// Returns whether a report is only about its sender. Otherwise, rivals could take others off their switches. A report can contain
    /// another one, but not of its own type.
    /// </summary>
    private static bool IsOwnReport(Player player, MachineData report) =>
        report.Data is not { } data
            || (data.TryUnpack<MachineData>(out var inner) ? inner.Type != report.Type && IsOwnReport(player, inner)
                : !data.TryUnpack<MachinePlayerEnter>(out var step) || step.Uid == 0 || step.Uid == player.Uid);

    [Route("room.machine.action")]
    public Answer<SCMachineAction> SaveCheckpoints(Player player, Scene scene, CSMachineAction request)
    {
        if (FindCurrentRace(player)?.FindRunner(player) is not { } runner) return NotNow;
        runner.Checkpoints = [.. request.ActiveMachineId.Take(Runner.MaxCheckpoints)];
        return new SCMachineAction();
    }

    /// <summary>Lets runners who log in again continue their race.</summary>
    public override void AddDetails(Player player, SCLogin login)
    {
        if ((FindParkourRoom(player)?.Race ?? FindGroupRace(player)) is not { } race) return;
        race.PlaceOnCourse(player);
        race.AddLoginDetails(player, login);
    }

    public override void OnJoined(Scene scene, Player player)
    {
        if (FindRace(scene) is { } race) race.OnPlayerEntered(player);
        // Players who started their race in the park give up when they enter another scene.
        else if (FindGroupRace(player) is { } abandonedRace) RemoveFromRace(abandonedRace, player);
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (FindRace(scene) is not { } race || race.FindRunner(player) is not { } runner)
        {
            FindGroupRace(player)?.PlaceOnCourse(player);
            return;
        }
        race.MarkAway(runner);
        if (player is Resident || !races.Contains(race)) return;
        Server.Clock.RunAfter(MaxAwayTime, () =>
        {
            if (races.Contains(race) && runner.Player == player && player.Scene != scene && !runner.HasLeft) RemoveFromRace(race, player);
        });
    }

    public override void OnClosed(Scene scene)
    {
        if (FindRace(scene) is { } race) CloseRace(race);
    }

    internal override bool CanJoinVoiceRoom(Player player, string room) => FindCurrentRace(player)?.CanJoinVoiceRoom(player, room) == true;

    internal override IEnumerable<Player> AwayPlayers => races.SelectMany(race => race.AwayPlayers);

    internal override IEnumerable<Player> GetFellowPlayers(Player player) =>
        (FindCurrentRace(player) ?? FindGroupRace(player))?.FindPresentTeamMembers(player) ?? [];

    private static Race? FindRace(Scene scene) => scene.Type == ParkourSceneType ? scene.Get<SceneRace>().Race : null;

    private static Race? FindCurrentRace(Player player) =>
        player.Scene is { } scene && FindRace(scene) is { } race && race.FindRunner(player) is not null ? race : null;

    private Race? FindGroupRace(Player player) => races.Find(race => race.FindRunner(player) is { HasLeft: false });

    /// <summary>Returns the race that a player has joined from the game's lobby, even if it hasn't started yet.</summary>
    private ParkourRoom? FindParkourRoom(Player player) =>
        Server.Get<Scenes>()
            .All.Where(scene => scene.Type == ParkourSceneType)
            .Select(FindAnyRound)
            .FirstOrDefault(room => room?.Players.Contains(player) == true);

    private void StartGroupRace(IReadOnlyList<MatchGroup> sides)
    {
        var teams = sides.SelectMany(side => side.Teams).ToList();
        var race = new Race(
            Server, Server.Get<Scenes>().OpenScene(ParkourSceneType), sides[0].Type,
            [.. teams.Select(team => (team.Id, (IReadOnlyList<Player>)[.. team.Members]))]);
        races.Add(race);
        foreach (var side in sides) Server.Get<Groups>().ReleaseGroup(side);
        race.BeginRace(isRematch: false);
    }

    private void RemoveFromRace(Race race, Player player)
    {
        race.GiveUp(player);
        race.FindRunner(player)!.HasLeft = true;
        if (!race.HasHumanPlayers) CloseRace(race);
    }

    private void CloseRace(Race race)
    {
        races.Remove(race);
        race.Close();
    }
}
