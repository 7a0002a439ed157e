using Server;

namespace Client.Tests.Wandering;

/// <summary>
/// Looks every few seconds whether everybody is somewhere where a person can be: nobody stays standing in somebody else, in a wall, in the
/// water or in the air, and nobody is in two places.
/// </summary>
internal sealed class Whereabouts(TestPark park)
{
    private const double Pause = 10;

    /// <summary>Who only passes or lands is gone by then.</summary>
    private const double Stay = 5;

    private const float Step = 0.3f;
    private const float Overlap = 0.35f;

    private static readonly string[] Walked = ["park", "main", "stage"];

    private HashSet<string> before = [];
    private DateTimeOffset next = park.Clock.GetUtcNow().AddSeconds(Pause);

    /// <summary>What is wrong; none when all is well.</summary>
    public string? Fault { get; private set; }

    public void Look()
    {
        if (Fault is not null || park.Clock.GetUtcNow() < next) return;
        var now = new HashSet<string>();
        park.Server.Do(() => now = [.. Find()]);
        Fault = now.FirstOrDefault(before.Contains);
        next = park.Clock.GetUtcNow().AddSeconds(now.Count > 0 && before.Count == 0 ? Stay : Pause);
        before = now;
    }

    private IEnumerable<string> Find()
    {
        var scenes = park.Server.Get<Server.Scenes>().All.ToList();
        var residents = scenes.SelectMany(scene => scene.Players).OfType<Resident>();
        foreach (var twice in residents.GroupBy(resident => resident.Account.User.NickName).Where(same => same.Count() > 1))
            yield return $"{twice.Key} is in two places";
        foreach (var scene in scenes.Where(scene => scene.HasGuests && Walked.Contains(scene.Type)))
        {
            var standing = scene.Players
                .Where(player => player.Transform is { Speed: 0, SpeedV: 0 or -4 } && IsFree(scene, player)).ToList();
            foreach (var (index, player) in standing.Index())
            {
                // Players may have jumped onto something.
                if (player is Resident && !scene.Map.Ground.FindNearest(player.Position, Step, out _))
                    yield return $"{Name(player)} stands on nothing at {player.Position}";
                if (standing.Skip(index + 1)
                    .FirstOrDefault(other => Vector3.Distance(other.Position, player.Position) < Overlap) is { } other)
                    yield return $"{Name(player)} stands in {Name(other)} at {player.Position}";
            }
        }
    }

    private bool IsFree(Scene scene, Server.Player player) =>
        player is not Resident { IsKept: true }
            && park.Server.Get<Facilities>().FindRide(scene, player) is null
            && !park.Server.Get<Duels>().Holds(player);

    private static string Name(Server.Player player) => player.Account.User.NickName;
}
