using DefProto;
using Tables;

namespace Server;

/// <summary>
/// The sea battle: two players share a boat, gather what floats, and sink whom they can. Whoever leads a boat moves it with
/// their own client, and whoever fires tells what was hit; what becomes of it is decided here.
/// </summary>
public sealed partial class SeaBattle : Ride
{
    private const int UsualHp = 5;

    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(100);

    private readonly HashSet<Scene> scenes = [];

    public SeaBattle(ParkServer server) : base(server, FacilityType.Tboat)
    {
        salvos = new RateLimit<BoatCrew>(server.Clock, TimeSpan.FromSeconds(4), atOnce: 3);
        server.Clock.Every(StepTime, () => scenes, Step);
        server.Get<Residents>().Post(AtPier, "小浪", "阿海");
    }

    public override bool Has(Scene scene, int id) => Server.Tables.Get<TableBoat_Ship>()?.Find(id) is not null;

    public override bool Holds(Scene scene, Player player) => scene.Get<Sea>().Find(player) is not null;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        riders == 2 && !scene.Get<Sea>().Crews.ContainsKey(request.Id) ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        Launch(scene.Get<Sea>(), request.Id, riders, channel);
        return new SCFacilityStart { ChannelUid = channel };
    }

    /// <summary>One alone can't sail: the boat comes home.</summary>
    public override void Leave(Scene scene, Player player)
    {
        var sea = scene.Get<Sea>();
        if (sea.Find(player) is { } crew) Free(sea, crew);
    }

    /// <summary>Boats have news of their own, which are told as soon as somebody comes.</summary>
    public override void Describe(Scene scene, SCFacilityStatePush states) { }

    public override void OnOpened(Scene scene)
    {
        if (scene.Type == "park") scenes.Add(scene);
    }

    internal override bool MayHear(Player player, string room) => player.Scene?.Get<Sea>().Find(player)?.Channel == room;

    internal override IEnumerable<Player> MatesOf(Player player) => player.Scene?.Get<Sea>().Find(player)?.Players ?? [];

    /// <summary>Otherwise nobody could bring the boat home.</summary>
    internal override void OnSilent(Player player)
    {
        if (player.Scene?.Get<Sea>() is { } sea && sea.Find(player) is { } crew) HandOver(sea, crew, player);
    }

    public override void OnClosed(Scene scene) => scenes.Remove(scene);

    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Type != "park") return;
        var news = scene.Get<Sea>().Describe();
        // What has happened is over.
        news.Events.Clear();
        player.Push("room.boat.push", news);
    }

    private BoatCrew Launch(Sea sea, int boatId, IReadOnlyList<Player> players, string channel)
    {
        var crew = new BoatCrew(
            boatId, players, channel, Server.Tables.Get<TableBoat_Ship>()?.Find(boatId)?.Hp ?? UsualHp, Server.Clock.Milliseconds);
        sea.Crews.Add(boatId, crew);
        sea.Freed.Remove(boatId);
        sea.IsNews = true;
        return crew;
    }

    private void Free(Sea sea, BoatCrew crew)
    {
        if (!sea.Crews.Remove(crew.BoatId)) return;
        sea.Freed.Add(crew.BoatId);
        sea.Props.RemoveAll(prop => prop.FromBoatId == crew.BoatId);
        sea.IsNews = true;
        foreach (var player in crew.Players) LetOff(player, AtPier());
    }

    private void Step(Scene scene)
    {
        var sea = scene.Get<Sea>();
        if (sea.HasHumanPlayers) Live(scene, sea);
        else CallItADay(sea);
        if (!sea.IsNews) return;
        scene.Push("room.boat.push", sea.Describe());
        sea.IsNews = false;
        sea.Events.Clear();
        sea.Freed.Clear();
        // What works at once is seen once.
        foreach (var crew in sea.Crews.Values) crew.Buffs.RemoveAll(buff => buff.Deadline == 0);
    }

    private void Live(Scene scene, Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        foreach (var crew in sea.Crews.Values.ToArray()) LetGo(sea, crew);
        foreach (var crew in sea.Crews.Values) ListenTo(sea, crew);
        foreach (var crew in sea.Crews.Values) sea.IsNews |= crew.Buffs.RemoveAll(buff => buff.Deadline != 0 && buff.Deadline <= now) > 0;
        sea.Props.RemoveAll(prop => prop.DisappearanceTime <= now);
        if (now >= sea.NextProps) ScatterProps(sea);
        SailShips(sea);
        SailResidents(scene, sea);
        if (now < sea.NextRanks) return;
        sea.NextRanks = now + (long)RankTime.TotalMilliseconds;
        TellRanks(sea);
    }

    /// <summary>Nobody sails for nobody.</summary>
    private void CallItADay(Sea sea)
    {
        foreach (var crew in sea.Crews.Values.ToArray()) Free(sea, crew);
        sea.RivalsAt = 0;
    }
}
