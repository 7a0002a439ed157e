namespace Server;

/// <summary>The people who live in the woods.</summary>
public sealed class WoodsResidents : Feature
{
    private const float Reach = 12;

    private static readonly string[] Names = ["松果", "栗子", "小鹿", "青苔", "蘑菇", "溪溪", "阿布", "橡子", "团子"];

    private readonly List<Resident> all;

    public WoodsResidents(ParkServer server) : base(server)
    {
        var names = Names.Take(server.Options.Residents).ToList();
        server.Get<Residents>().SetHome("main", () => Woods.Around(server.Random, Woods.Square, Reach), names);
        all = [.. server.Get<Residents>().All.Where(resident => names.Contains(resident.Name))];
    }

    /// <summary>Those who are in the woods or at the stage now; the first of them hosts when nobody else does.</summary>
    internal IReadOnlyList<Resident> All => all.FindAll(camper => Contests.IsPlace(camper.Scene));
}
