namespace Server;

/// <summary>The residents who live in the woods. They host contests and take part in them.</summary>
public sealed class WoodsResidents : Feature
{
    private const float HomeRadius = 12;

    /// <summary>Number of residents that a contest needs if only one player comes: the host and five members of the teams.</summary>
    private const int MinContestSize = 6;

    private static readonly string[] Names = ["松果", "栗子", "小鹿", "青苔", "蘑菇", "溪溪", "阿布", "橡子", "团子"];

    private readonly List<Resident> all;

    /// <summary>
    /// Residents who have moved to the woods to replace others. They never leave, so there are always enough for a contest.
    /// </summary>
    private readonly List<Resident> newcomers = [];

    public WoodsResidents(ParkServer server) : base(server)
    {
        var names = Names.Take(server.Options.Residents).ToList();
        server.Get<Residents>().SetHome("main", PickNextPlace, names);
        all = [.. server.Get<Residents>().All.Where(resident => names.Contains(resident.Name))];
    }

    /// <summary>The residents who are in the woods or at the stage now. One of them hosts the contests if no player does.</summary>
    internal IReadOnlyList<Resident> Present => all.FindAll(resident => Contests.IsContestScene(resident.Scene));

    /// <summary>Whether there are more residents than a contest needs, so that one of them can leave.</summary>
    internal bool HasSpareResidents => Present.Count > MinContestSize;

    /// <summary>Returns whether a resident always stays in the woods.</summary>
    internal bool IsNewcomer(Resident resident) => newcomers.Contains(resident);

    /// <summary>Lets new residents move to the woods if players have called too many of the others away.</summary>
    internal void ReplaceAbsentResidents()
    {
        var needed = Math.Min(MinContestSize, all.Count - newcomers.Count);
        while (Present.Count < needed && newcomers.Count < needed)
        {
            var newcomer = Server.Get<Residents>().AddVisitor("main", PickNextPlace);
            newcomers.Add(newcomer);
            all.Add(newcomer);
        }
    }

    private Vector3 PickNextPlace() => Woods.PickPositionNear(Server.Random, Woods.Square, HomeRadius);
}
