namespace Server;

/// <summary>The residents who live in the woods. They host contests and take part in them.</summary>
public sealed class WoodsResidents : Feature
{
    private const float HomeRadius = 12;

    /// <summary>Number of residents that a contest needs if only one player comes: the host and five members of the teams.</summary>
    private const int MinContestSize = 6;

    private static readonly string[] Names = ["松果", "栗子", "小鹿", "青苔", "蘑菇", "溪溪", "阿布", "橡子", "团子"];

    private readonly List<Resident> all;

    public WoodsResidents(ParkServer server) : base(server)
    {
        var names = Names.Take(server.Options.Residents).ToList();
        server.Get<Residents>().SetHome("main", () => Woods.PickPositionNear(server.Random, Woods.Square, HomeRadius), names);
        all = [.. server.Get<Residents>().All.Where(resident => names.Contains(resident.Name))];
    }

    /// <summary>The residents who are in the woods or at the stage now. One of them hosts the contests if no player does.</summary>
    internal IReadOnlyList<Resident> Present => all.FindAll(resident => Contests.IsContestScene(resident.Scene));

    /// <summary>Returns whether a resident can join some players without preventing the next contest in the woods.</summary>
    internal bool CanSpare(Resident resident, IEnumerable<Player> company) => !all.Contains(resident)
        || IsElsewhere(resident)
        || (Contests.IsContestScene(resident.Scene)
            && company.Any(player => player.Scene == resident.Scene && Server.Get<Lobbies>().Find(player) is null))
        || all.Count(other => other != resident && !other.IsOccupied && !IsElsewhere(other) && !IsElsewhere(other.PromisedPlayer))
            >= MinContestSize;

    /// <summary>Returns whether someone is in another scene. Residents without a scene can still come to the woods.</summary>
    private static bool IsElsewhere(Player? player) => player?.Scene is { } scene && !Contests.IsContestScene(scene);
}
