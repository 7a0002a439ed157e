using DefProto;

namespace Server;

/// <summary>Keeps idle residents busy by sending them to rides and other activities, such as fishing.</summary>
public sealed class ResidentActivities : Feature
{
    private const float MaxDistance = 24;
    private static readonly TimeSpan ActivityInterval = TimeSpan.FromSeconds(12);

    public ResidentActivities(ParkServer server) : base(server) =>
        server.Clock.RunEvery(ActivityInterval, () => server.Get<Scenes>().All, SendResidentToActivity);

    /// <summary>Puts residents on the rides when the first player enters the park. Otherwise, the park would look deserted.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Type != "park"
            || player is Resident
            || !Server.Get<Residents>().HasManyResidents
            || scene.Players.Any(other => other != player && other is not Resident))
            return;
        // Choose the residents who are farthest away, because those nearby may want to greet the player.
        var free = Server.Get<Residents>().FindIdleResidents(scene)
            .OrderByDescending(resident => Vector3.Distance(resident.Position, player.Position)).ToList();
        foreach (var (activity, resident) in Server.Get<Facilities>().FindResidentActivities(scene).Zip(free))
        {
            Server.Get<Residents>().Teleport(resident, scene, activity.Place);
            StartActivity(scene, activity, resident);
        }
    }

    private void SendResidentToActivity(Scene scene)
    {
        if (scene is not { Type: "park", HasHumanPlayers: true }) return;
        var free = Server.Get<Facilities>().FindResidentActivities(scene).ToList();
        if (free.Count == 0) return;
        var activity = free[Server.Random.Next(free.Count)];
        Server.Get<Residents>()
            .TrySendNearestResident(scene, activity.Place, MaxDistance, resident => StartActivity(scene, activity, resident));
    }

    private void StartActivity(Scene scene, ResidentActivity activity, Resident resident)
    {
        Residents.TurnTo(resident, activity.Yaw);
        var rides = Server.Get<Facilities>();
        rides.StartRideOrInvite(resident, scene, activity.Request);
        if (activity.Duration is not { } length || rides.FindRide(scene, resident) is not { } ride) return;
        Server.Clock.RunAfter(length, () =>
        {
            if (rides.FindRide(scene, resident) == ride) ride.RemovePlayer(scene, resident);
        });
    }
}
