using DefProto;
using Tables;

namespace Server;

/// <summary>
/// The sea battle, in which two players share a boat, collect weapons and sink other boats. Clients move the players' boats and report
/// their hits. The server applies the damage, and controls boats that have only residents.
/// </summary>
public sealed partial class SeaBattle : Ride
{
    private const int DefaultHp = 5;

    /// <summary>The highest average speed of a boat in centimetres per second.</summary>
    private const int MaxBoatSpeed = 1500;

    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(100);

    /// <summary>How long a crew can keep its boat if others want it, and no boat is free.</summary>
    private static readonly TimeSpan TurnTime = TimeSpan.FromMinutes(10);

    private readonly HashSet<Scene> scenes = [];

    public SeaBattle(ParkServer server) : base(server, FacilityType.Tboat)
    {
        shotLimit = new RateLimit<BoatCrew>(server.Clock, TimeSpan.FromSeconds(4), atOnce: 3);
        moveLimit = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(1) / MaxBoatSpeed, atOnce: 30 * MaxBoatSpeed);
        server.Clock.RunEvery(StepTime, () => scenes, UpdateAndPushBattle);
        server.Get<Residents>().LetResidentsWaitAtRide(PickPierPosition, "小浪", "阿海");
    }

    public override bool Exists(Scene scene, int id) => Server.Tables.Get<TableBoat_Ship>()?.Find(id) is not null;

    public override bool IsUsedBy(Scene scene, Player player) => scene.Get<Sea>().FindCrew(player) is not null;

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request)
    {
        var sea = scene.Get<Sea>();
        return riderCount == 2 && (!sea.Crews.TryGetValue(request.Id, out var crew) || MustGiveWay(sea, crew)) ? null : Full;
    }

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var sea = scene.Get<Sea>();
        if (sea.Crews.TryGetValue(request.Id, out var crew))
        {
            foreach (var player in crew.Players) Notices.ShowToast(player, $"{riders[0].Name}也想坐船，先让TA来一次吧");
            ReturnBoat(sea, crew);
        }
        LaunchBoat(sea, request.Id, riders, voiceRoomUid);
        return new SCFacilityStart { ChannelUid = voiceRoomUid };
    }

    /// <summary>Returns the boat to the pier with both players, because one can't sail it alone.</summary>
    public override void RemovePlayer(Scene scene, Player player)
    {
        var sea = scene.Get<Sea>();
        if (sea.FindCrew(player) is { } crew) ReturnBoat(sea, crew);
    }

    /// <summary>Adds nothing, because players get the state of all boats in a separate push when they join.</summary>
    public override void AddStates(Scene scene, SCFacilityStatePush states) { }

    public override void OnOpened(Scene scene)
    {
        if (scene.Type == "park") scenes.Add(scene);
    }

    internal override bool CanJoinVoiceRoom(Player player, string room) => player.Scene?.Get<Sea>().FindCrew(player)?.VoiceRoomUid == room;

    internal override IEnumerable<Player> GetFellowPlayers(Player player) => player.Scene?.Get<Sea>().FindCrew(player)?.Players ?? [];

    /// <summary>Lets the other player's client move the boat when this player's connection doesn't respond.</summary>
    internal override void OnSilent(Player player)
    {
        if (player.Scene?.Get<Sea>() is { } sea && sea.FindCrew(player) is { } crew) ReplaceSimulator(sea, crew, player);
    }

    public override void OnClosed(Scene scene) => scenes.Remove(scene);

    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Type != "park") return;
        var news = scene.Get<Sea>().CreatePush();
        // Don't show old events, such as shots, to a player who has just joined.
        news.Events.Clear();
        player.Push("room.boat.push", news);
    }

    private bool MustGiveWay(Sea sea, BoatCrew crew) => Server.Clock.Milliseconds - crew.StartTime > TurnTime.TotalMilliseconds
        && Server.Tables.Get<TableBoat_Ship>()!.Rows.TrueForAll(boat => sea.Crews.ContainsKey(boat.ID));

    private BoatCrew LaunchBoat(Sea sea, int boatId, IReadOnlyList<Player> players, string voiceRoomUid)
    {
        var crew = new BoatCrew(
            boatId, players, voiceRoomUid, Server.Tables.Get<TableBoat_Ship>()?.Find(boatId)?.Hp ?? DefaultHp, Server.Clock.Milliseconds);
        sea.Crews.Add(boatId, crew);
        sea.ReturnedBoatIds.Remove(boatId);
        sea.HasChanges = true;
        return crew;
    }

    private void ReturnBoat(Sea sea, BoatCrew crew)
    {
        if (!sea.Crews.Remove(crew.BoatId)) return;
        sea.ReturnedBoatIds.Add(crew.BoatId);
        sea.Props.RemoveAll(prop => prop.FromBoatId == crew.BoatId);
        sea.HasChanges = true;
        foreach (var player in crew.Players) MoveResidentToExit(player, PickPierPosition());
    }

    private void UpdateAndPushBattle(Scene scene)
    {
        var sea = scene.Get<Sea>();
        if (sea.HasHumanPlayers) UpdateBattle(scene, sea);
        else EndBattle(sea);
        if (!sea.HasChanges) return;
        scene.Push("room.boat.push", sea.CreatePush());
        sea.HasChanges = false;
        sea.Events.Clear();
        sea.ReturnedBoatIds.Clear();
        // Remove buffs with an instant effect now that clients have received them.
        foreach (var crew in sea.Crews.Values) crew.Buffs.RemoveAll(buff => buff.Deadline == 0);
    }

    private void UpdateBattle(Scene scene, Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        foreach (var crew in sea.Crews.Values.ToArray()) ReturnBoatIfOverdue(sea, crew);
        foreach (var crew in sea.Crews.Values) ReplaceSilentSimulator(sea, crew);
        foreach (var crew in sea.Crews.Values)
            sea.HasChanges |= crew.Buffs.RemoveAll(buff => buff.Deadline != 0 && buff.Deadline <= now) > 0;
        sea.Props.RemoveAll(prop => prop.DisappearanceTime <= now);
        if (now >= sea.NextPropsTime) ScatterProps(sea);
        MoveTargetShips(sea);
        UpdateResidentBoats(scene, sea);
        if (now < sea.NextRanksTime) return;
        sea.NextRanksTime = now + (long)RankInterval.TotalMilliseconds;
        AddRankingEvent(sea);
    }

    /// <summary>Takes the residents' boats home when no human players are left at sea.</summary>
    private void EndBattle(Sea sea)
    {
        foreach (var crew in sea.Crews.Values.ToArray()) ReturnBoat(sea, crew);
        sea.NextResidentBoatTime = 0;
    }
}
