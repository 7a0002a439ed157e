using DefProto;

namespace Server;

/// <summary>The sea of one scene: its boats that are out, and what floats between them.</summary>
internal sealed class Sea
{
    /// <summary>By boat.</summary>
    public Dictionary<int, BoatCrew> Crews { get; } = [];

    /// <summary>Boats that have come home since the last news.</summary>
    public HashSet<int> Freed { get; } = [];

    public List<BoatProps> Props { get; } = [];

    public List<TargetShip> Ships { get; } = [];

    /// <summary>When ships that were sunk come again, by row.</summary>
    public Dictionary<int, long> Reborn { get; } = [];

    /// <summary>What has happened since the last news.</summary>
    public List<BoatEvent> Events { get; } = [];

    public bool IsNews { get; set; }

    public long LastUid { get; set; }

    public long NextProps { get; set; }

    public long NextRanks { get; set; }

    /// <summary>When residents join the battle; 0 while nobody plays.</summary>
    public long RivalsAt { get; set; }

    public bool HasHumanPlayers => Crews.Values.Any(crew => crew.HasHumanPlayers);

    public BoatCrew? Find(Player player) => Crews.Values.FirstOrDefault(crew => crew.Players.Contains(player));

    public void AddEvent(BoatEvent happening)
    {
        happening.Uid = ++LastUid;
        Events.Add(happening);
        IsNews = true;
    }

    public SCBoatPush Describe()
    {
        var push = new SCBoatPush { Props = { Props }, Ships = { Ships }, Events = { Events } };
        foreach (var id in Freed) push.Boats.Add(id, new Boat());
        foreach (var (id, crew) in Crews) push.Boats[id] = crew.Describe();
        return push;
    }
}
