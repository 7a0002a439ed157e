using DefProto;

namespace Server;

/// <summary>What residents do when nobody asks them: every now and then one of them goes on a ride, fishes, or throws balls.</summary>
public sealed class ResidentActivities : Feature
{
    private const float Reach = 24;
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(12);

    public ResidentActivities(ParkServer server) : base(server) => server.Clock.Every(Pause, () => server.Get<Scenes>().All, Begin);

    /// <summary>Whoever comes into an empty park finds people on its rides.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Type != "park"
            || player is Resident
            || !Server.Get<Residents>().IsCrowd
            || scene.Players.Any(other => other != player && other is not Resident))
            return;
        // Who is nearest may have a word with the player.
        var free = Server.Get<Residents>().FindIdle(scene)
            .OrderByDescending(resident => Vector3.Distance(resident.Position, player.Position)).ToList();
        foreach (var (pastime, resident) in Server.Get<Facilities>().FindPastimes(scene).Zip(free))
        {
            Server.Get<Residents>().Teleport(resident, scene, pastime.Place);
            Start(scene, pastime, resident);
        }
    }

    private void Begin(Scene scene)
    {
        if (scene is not { Type: "park", HasHumanPlayers: true }) return;
        var free = Server.Get<Facilities>().FindPastimes(scene).ToList();
        if (free.Count == 0) return;
        var pastime = free[Server.Random.Next(free.Count)];
        Server.Get<Residents>().SendNearest(scene, pastime.Place, Reach, resident => Start(scene, pastime, resident));
    }

    private void Start(Scene scene, ResidentActivity pastime, Resident resident)
    {
        Residents.Turn(resident, pastime.Yaw);
        var rides = Server.Get<Facilities>();
        rides.Start(resident, scene, pastime.Request);
        if (pastime.Length is not { } length || rides.FindRide(scene, resident) is not { } ride) return;
        Server.Clock.After(length, () =>
        {
            if (rides.FindRide(scene, resident) == ride) ride.Leave(scene, resident);
        });
    }
}
