/*
 * Settles a group of named residents around the square when the public main scene opens, and gives
 * each the Stroll method for finding further places there. Reading All first drops those whom
 * Residents no longer knows, so a later opening settles a new group only when nobody is left.
 */
using System.Numerics;

namespace Server;

/// <summary>The people who live in the woods.</summary>
public sealed class Campers(ParkServer server) : Feature(server)
{
    private const float Reach = 12;

    private static readonly string[] Names = ["松果", "栗子", "小鹿", "青苔", "蘑菇", "溪溪", "阿布", "橡子", "团子"];

    private readonly List<Resident> all = [];

    /// <summary>Everybody; the first of them hosts when nobody else does.</summary>
    internal IReadOnlyList<Resident> All
    {
        get
        {
            all.RemoveAll(camper => Server.Get<Residents>().Find(camper.Uid) != camper);
            return all;
        }
    }

    public override void OnOpened(Scene scene)
    {
        if (scene.Type != "main" || !scene.IsPublic || All.Count > 0) return;
        // The option caps the group: 3 settles the first three names, 0 nobody, and more than nine
        // just all nine.
        foreach (var name in Names.Take(Server.Options.Residents))
            if (Server.Get<Residents>().Settle(scene, name, Woods.Around(Server.Random, Woods.Square, Reach), Stroll) is { } camper)
                all.Add(camper);
    }

    private Vector3 Stroll() => Woods.Around(Server.Random, Woods.Square, Reach);
}
