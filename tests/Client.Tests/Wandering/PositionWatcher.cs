using Server;

namespace Client.Tests.Wandering;

/// <summary>
/// Checks every few seconds that everyone is in a possible position. No one may stay in a wall, in the water, in the air or inside someone
/// else. Residents must also keep moving.
/// </summary>
internal sealed class PositionWatcher(TestPark park)
{
    private const double Pause = 10;

    /// <summary>
    /// Seconds until a suspicious position is checked again. Someone who was only passing by, or landing, is gone by then.
    /// </summary>
    private const double Stay = 5;

    private const float Step = 0.3f;
    private const float Overlap = 0.35f;

    private static readonly string[] Walked = ["park", "main", "stage"];

    /// <summary>How long an available resident may stand still. Normally, they rest for only a few seconds.</summary>
    private static readonly TimeSpan LongestRest = TimeSpan.FromMinutes(2);

    private readonly Dictionary<Resident, (Vector3 Place, DateTimeOffset Since)> stands = [];
    private HashSet<string> before = [];
    private DateTimeOffset next = park.Clock.GetUtcNow().AddSeconds(Pause);

    /// <summary>A message about the first problem, or null if there is none.</summary>
    public string? Fault { get; private set; }

    public void Look()
    {
        if (Fault is not null || park.Clock.GetUtcNow() < next) return;
        var now = new HashSet<string>();
        park.Server.Invoke(() => now = [.. Find()]);
        Fault = now.FirstOrDefault(before.Contains);
        next = park.Clock.GetUtcNow().AddSeconds(now.Count > 0 && before.Count == 0 ? Stay : Pause);
        before = now;
    }

    /// <summary>Returns a message about an available resident who isn't in the park any more, or null if there is none.</summary>
    public string? FindMissing() => park.Server.Get<Server.Residents>().All
        .FirstOrDefault(resident => resident is { Scene: null, IsOccupied: false } && IsNeighbour(resident)) is { } missing
        ? $"{Name(missing)} is not in the park any more"
        : null;

    private IEnumerable<string> Find()
    {
        var scenes = park.Server.Get<Server.Scenes>().All.ToList();
        var all = park.Server.Get<Server.Residents>();
        foreach (var scene in scenes)
        {
            foreach (var resident in scene.Players.OfType<Resident>())
            {
                if (resident.Scene != scene) yield return $"{Name(resident)} is in {scene.Type} and elsewhere";
                if (ResidentProfile.All.Any(profile => profile.Name == Name(resident)) && all.Find(resident.Uid) != resident)
                    yield return $"there is another {Name(resident)}, {resident.Uid}";
            }
        }
        foreach (var resident in all.All)
        {
            // Residents stand still in scenes without human players.
            if (resident.Scene is not { HasHumanPlayers: true })
            {
                stands.Remove(resident);
                continue;
            }
            var said = park.Server.Get<Server.Whereabouts>().AnswerWhereIs(resident, resident);
            if (resident.Scene!.Type == "park" != said.Contains("边上") && !said.Contains('正'))
                yield return $"{said} ({resident.Scene.Type})";
            if (IsStatue(resident)) yield return $"{Name(resident)} stands like a statue in {resident.Scene.Type} at {resident.Position}";
        }
        foreach (var scene in scenes.Where(scene => scene.HasHumanPlayers && Walked.Contains(scene.Type)))
        {
            var standing = scene.Players
                .Where(player => player.Transform is { Speed: 0, SpeedV: 0 or -4 } && IsFree(scene, player)).ToList();
            foreach (var (index, player) in standing.Index())
            {
                // Check this only for residents, because players may have jumped onto something.
                if (player is Resident && !scene.Map.Ground.FindNearest(player.Position, Step, out _))
                    yield return $"{Name(player)} stands on nothing at {player.Position}";
                if (standing.Skip(index + 1)
                    .FirstOrDefault(other => Vector3.Distance(other.Position, player.Position) < Overlap) is { } other)
                    yield return $"{Name(player)} stands in {Name(other)} at {player.Position}";
            }
        }
    }

    /// <summary>Returns whether a resident has stood still for too long, although nothing keeps them there.</summary>
    private bool IsStatue(Resident resident)
    {
        var now = park.Clock.GetUtcNow();
        var isAlone = resident.Scene!.Type == "park" && !resident.IsOccupied && park.Server.Get<Server.Residents>().IsAvailable(resident)
            && park.Server.Get<Couples>().FindPartner(resident.Uid) is null;
        if (!isAlone || !stands.TryGetValue(resident, out var last) || last.Place != resident.Position)
            stands[resident] = (resident.Position, now);
        return now - stands[resident].Since > LongestRest;
    }

    private static bool IsNeighbour(Resident resident) => Array.IndexOf(ResidentProfile.All, resident.Profile) < 12;

    private bool IsFree(Scene scene, Server.Player player) =>
        player is not Resident { IsOccupied: true }
            && park.Server.Get<Facilities>().FindRide(scene, player) is null
            && !park.Server.Get<Duels>().IsInDuel(player);

    private static string Name(Server.Player player) => player.Account.User.NickName;
}
