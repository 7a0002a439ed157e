using DefProto;

namespace Server;

/// <summary>The state of the sea battle in one scene, with its boats, floating items and target ships.</summary>
internal sealed class Sea
{
    /// <summary>The boats at sea, by boat id.</summary>
    public Dictionary<int, BoatCrew> Crews { get; } = [];

    /// <summary>Ids of the boats that have returned to the pier since the last update to the clients.</summary>
    public HashSet<int> ReturnedBoatIds { get; } = [];

    public List<BoatProps> Props { get; } = [];

    public List<TargetShip> Ships { get; } = [];

    /// <summary>When each sunken target ship appears again, in milliseconds. The key is the ship's ID in the table.</summary>
    public Dictionary<int, long> ShipRespawnTimes { get; } = [];

    /// <summary>Events since the last update to the clients, such as shots and hits.</summary>
    public List<BoatEvent> Events { get; } = [];

    public bool HasChanges { get; set; }

    public long LastUid { get; set; }

    public long NextPropsTime { get; set; }

    public long NextRanksTime { get; set; }

    /// <summary>When residents launch their next boat, in milliseconds, or 0 while no human players are at sea.</summary>
    public long NextResidentBoatTime { get; set; }

    public bool HasHumanPlayers => Crews.Values.Any(crew => crew.HasHumanPlayers);

    public BoatCrew? FindCrew(Player player) => Crews.Values.FirstOrDefault(crew => crew.Players.Contains(player));

    public void AddEvent(BoatEvent boatEvent)
    {
        boatEvent.Uid = ++LastUid;
        Events.Add(boatEvent);
        HasChanges = true;
    }

    public SCBoatPush CreatePush()
    {
        var push = new SCBoatPush { Props = { Props }, Ships = { Ships }, Events = { Events } };
        foreach (var id in ReturnedBoatIds) push.Boats.Add(id, new Boat());
        foreach (var (id, crew) in Crews) push.Boats[id] = crew.CreateBoatMessage();
        return push;
    }
}
