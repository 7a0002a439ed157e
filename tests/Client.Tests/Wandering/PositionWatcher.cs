using Server;

namespace Client.Tests.Wandering;

/// <summary>Checks regularly that no one stands in an impossible place, and that residents keep moving.</summary>
internal sealed class PositionWatcher(TestPark park)
{
    private const double CheckInterval = 10;

    /// <summary>Seconds until a suspicious position is checked again, because the player may only be passing by.</summary>
    private const double RecheckDelay = 5;

    private const float MaxGroundDistance = 0.3f;
    private const float MinPlayerDistance = 0.35f;

    private static readonly string[] CheckedScenes = ["park", "main", "stage"];

    /// <summary>How long an available resident may stand still. Normally, they rest for only a few seconds.</summary>
    private static readonly TimeSpan LongestRest = TimeSpan.FromMinutes(2);

    private readonly Dictionary<Resident, (Vector3 Place, DateTimeOffset Since)> lastPositions = [];
    private HashSet<string> previousProblems = [];
    private DateTimeOffset nextCheck = park.Clock.GetUtcNow().AddSeconds(CheckInterval);

    /// <summary>A message about the first problem, or null if there is none.</summary>
    public string? Fault { get; private set; }

    public void CheckPositionsIfDue()
    {
        if (Fault is not null || park.Clock.GetUtcNow() < nextCheck) return;
        var now = new HashSet<string>();
        park.Server.Invoke(() => now = [.. FindProblems()]);
        Fault = now.FirstOrDefault(previousProblems.Contains);
        nextCheck = park.Clock.GetUtcNow().AddSeconds(now.Count > 0 && previousProblems.Count == 0 ? RecheckDelay : CheckInterval);
        previousProblems = now;
    }

    /// <summary>Returns a message about a resident who is missing from the park, or null if there is none.</summary>
    public string? FindMissingResident() => park.Server.Get<Server.Residents>().All
        .FirstOrDefault(resident => resident is { Scene: null, IsOccupied: false } && LivesInPark(resident)) is { } missing
        ? $"{GetName(missing)} is not in the park any more"
        : null;

    private IEnumerable<string> FindProblems()
    {
        var scenes = park.Server.Get<Server.Scenes>().All.ToList();
        var all = park.Server.Get<Server.Residents>();
        foreach (var scene in scenes)
        {
            foreach (var resident in scene.Players.OfType<Resident>())
            {
                if (resident.Scene != scene) yield return $"{GetName(resident)} is in {scene.Type} and elsewhere";
                if (ResidentProfile.All.Any(profile => profile.Name == GetName(resident)) && all.Find(resident.Uid) != resident)
                    yield return $"there is another {GetName(resident)}, {resident.Uid}";
            }
        }
        foreach (var resident in all.All)
        {
            // Residents stand still in scenes without human players.
            if (resident.Scene is not { HasHumanPlayers: true })
            {
                lastPositions.Remove(resident);
                continue;
            }
            var whereabouts = park.Server.Get<Server.Whereabouts>().AnswerWhereIs(resident, resident);
            if (resident.Scene!.Type == "park" != whereabouts.Contains("边上") && !whereabouts.Contains('正'))
                yield return $"{whereabouts} ({resident.Scene.Type})";
            if (HasStoodStillTooLong(resident))
                yield return $"{GetName(resident)} stands like a statue in {resident.Scene.Type} at {resident.Position}";
        }
        foreach (var scene in scenes.Where(scene => scene.HasHumanPlayers && CheckedScenes.Contains(scene.Type)))
        {
            var standing = scene.Players
                .Where(player => player.Transform is { Speed: 0, SpeedV: 0 or -4 } && IsOutsideRidesAndDuels(scene, player)).ToList();
            foreach (var (index, player) in standing.Index())
            {
                // Check this only for residents, because players may have jumped onto something.
                if (player is Resident && !scene.Map.Ground.FindNearest(player.Position, MaxGroundDistance, out _))
                    yield return $"{GetName(player)} stands on nothing at {player.Position}";
                if (standing.Skip(index + 1)
                    .FirstOrDefault(other => Vector3.Distance(other.Position, player.Position) < MinPlayerDistance) is { } other)
                    yield return $"{GetName(player)} stands in {GetName(other)} at {player.Position}";
            }
        }
    }

    /// <summary>Returns whether a resident has stood still for too long, although nothing keeps them there.</summary>
    private bool HasStoodStillTooLong(Resident resident)
    {
        var now = park.Clock.GetUtcNow();
        var isAlone = resident.Scene!.Type == "park" && !resident.IsOccupied && park.Server.Get<Server.Residents>().IsAvailable(resident)
            && park.Server.Get<Couples>().FindPartner(resident.Uid) is null;
        if (!isAlone || !lastPositions.TryGetValue(resident, out var last) || last.Place != resident.Position)
            lastPositions[resident] = (resident.Position, now);
        return now - lastPositions[resident].Since > LongestRest;
    }

    private static bool LivesInPark(Resident resident) => Array.IndexOf(ResidentProfile.All, resident.Profile) < 12;

    private bool IsOutsideRidesAndDuels(Scene scene, Server.Player player) =>
        player is not Resident { IsOccupied: true }
            && park.Server.Get<Facilities>().FindRide(scene, player) is null
            && !park.Server.Get<Duels>().IsInDuel(player);

    private static string GetName(Server.Player player) => player.Account.User.NickName;
}
