using DefProto;

namespace Server;

/// <summary>The rides and games of the park, and what state they are in.</summary>
public sealed class Facilities(ParkServer server) : Feature(server)
{
    private const int FerrisWheel = 2001;

    /// <summary>Everybody who comes into the park hears of all its rides; nobody may walk there before.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Type != "park") return;
        player.Push("room.facility.state_push", new SCFacilityStatePush
        {
            FerrisWheels = { { FerrisWheel, new FerrisWheelState { Id = FerrisWheel } } },
        });
    }
}
