using DefProto;
using GameType = DefProto.Game.Types.Type;
using HouseType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>
/// The parkour race: two teams of two run side by side over the clouds. Players come from the game's lobby, or as a group
/// from the park.
/// </summary>
public sealed class Parkour : MiniGame<ParkourRoom>
{
    internal const string Place = "parkour";

    /// <summary>So long a runner whose line is lost may come back.</summary>
    private static readonly TimeSpan LongestAway = TimeSpan.FromMinutes(1);

    private readonly List<Race> races = [];

    /// <summary>Everybody's course has to learn each step on one of its pieces.</summary>
    private readonly RateLimit<long> news;

    public Parkour(ParkServer server) : base(server, HouseType.Parkour, seats: 4)
    {
        news = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(0.1), atOnce: 300);
        server.Get<Groups>().Offer(GameType.ParkourLocal, Begin);
        server.Get<Groups>().Offer(GameType.ParkourFree, Begin);
    }

    internal override bool CanBeWatched => false;

    /// <summary>Those who sit across from each other run together.</summary>
    internal override int SideOf(int seat) => seat % 2;

    /// <summary>Two who come one after the other mostly come for each other.</summary>
    internal override IEnumerable<int> OrderOf(Lobby lobby) => base.OrderOf(lobby).OrderBy(SideOf);

    [Route("room.parkour.quit")]
    public SCParkourQuit Quit(Player player, Scene scene, CSParkourQuit request)
    {
        Find(player)?.GiveUp(player);
        return new SCParkourQuit();
    }

    [Route("room.parkour.end")]
    public Answer<SCParkourEnd> Arrive(Player player, Scene scene, CSParkourEnd request) =>
        Find(player)?.Arrive(player) == true ? new SCParkourEnd() : NotNow;

    [Route("room.parkour.death")]
    public SCParkourDeath Fall(Player player, Scene scene, CSParkourDeath request)
    {
        Find(player)?.Fall(player);
        return new SCParkourDeath();
    }

    [Route("room.parkour.renew")]
    public Answer<SCParkourRenew> Renew(Player player, Scene scene, CSParkourRenew request) =>
        Find(scene)?.Vote(player, request.Agree) == true ? new SCParkourRenew() : NotNow;

    /// <summary>Everybody hears of it, the sender too: clients change nothing on their own.</summary>
    [Route("room.machine.sync")]
    public Answer<SCMachineSync> Sync(Player player, Scene scene, CSMachineSync request)
    {
        if (request.Data is null || Find(player) is not { } race || !news.TryTake(player.Uid)) return NotNow;
        race.Sync(request.Data);
        return new SCMachineSync();
    }

    [Route("room.machine.action")]
    public Answer<SCMachineAction> Keep(Player player, Scene scene, CSMachineAction request)
    {
        if (Find(player)?.Find(player) is not { } runner) return NotNow;
        runner.Checkpoints = [.. request.ActiveMachineId.Take(Runner.MostCheckpoints)];
        return new SCMachineAction();
    }

    /// <summary>Whoever logs in again goes on where they were.</summary>
    public override void Describe(Player player, SCLogin login)
    {
        if ((FindRoom(player)?.Race ?? FindRunning(player)) is not { } race) return;
        race.Expect(player);
        race.Describe(player, login);
    }

    public override void OnJoined(Scene scene, Player player)
    {
        if (FindRace(scene) is { } race) race.Come(player);
        // Nobody runs in two places.
        else if (FindRunning(player) is { } left) Leave(left, player);
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (FindRace(scene) is not { } race || race.Find(player) is not { } runner)
        {
            FindRunning(player)?.Expect(player);
            return;
        }
        race.Pause(runner);
        if (player is Resident || !races.Contains(race)) return;
        Server.Clock.After(LongestAway, () =>
        {
            if (races.Contains(race) && runner.Player == player && player.Scene != scene && !runner.HasLeft) Leave(race, player);
        });
    }

    public override void OnClosed(Scene scene)
    {
        if (FindRace(scene) is { } race) Close(race);
    }

    internal override bool MayHear(Player player, string room) => Find(player)?.MayHear(player, room) == true;

    internal override IEnumerable<Player> AwayPlayers => races.SelectMany(race => race.Missing);

    internal override IEnumerable<Player> MatesOf(Player player) => (Find(player) ?? FindRunning(player))?.MatesOf(player) ?? [];

    private static Race? FindRace(Scene scene) => scene.Type == Place ? scene.Get<RaceTrack>().Race : null;

    private static Race? Find(Player player) =>
        player.Scene is { } scene && FindRace(scene) is { } race && race.Find(player) is not null ? race : null;

    private Race? FindRunning(Player player) => races.Find(race => race.Find(player) is { HasLeft: false });

    /// <summary>The round of a lobby that waits for the player, or is played by them.</summary>
    private ParkourRoom? FindRoom(Player player) =>
        Server.Get<Scenes>()
            .All.Where(scene => scene.Type == Place)
            .Select(FindOpen)
            .FirstOrDefault(room => room?.Players.Contains(player) == true);

    private void Begin(IReadOnlyList<MatchGroup> sides)
    {
        var teams = sides.SelectMany(side => side.Teams).ToList();
        var race = new Race(
            Server, Server.Get<Scenes>().Open(Place), sides[0].Type,
            [.. teams.Select(team => (team.Id, (IReadOnlyList<Player>)[.. team.Members]))]);
        races.Add(race);
        foreach (var side in sides) Server.Get<Groups>().Release(side);
        race.Begin(isAgain: false);
    }

    private void Leave(Race race, Player player)
    {
        race.GiveUp(player);
        race.Find(player)!.HasLeft = true;
        if (!race.HasHumanPlayers) Close(race);
    }

    private void Close(Race race)
    {
        races.Remove(race);
        race.Close();
    }
}
