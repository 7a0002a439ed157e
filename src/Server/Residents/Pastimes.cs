/*
 * Every 20 seconds, gives each park scene that has guests one chance to send a resident to a free
 * fishing or basketball spot. Begin picks the game and Play sends the resident, whose callback
 * starts it.
 */
using DefProto;
using Vector3 = System.Numerics.Vector3;

namespace Server;

/// <summary>What residents play when nobody asks them: now and then one of them fishes, or throws balls.</summary>
public sealed class Pastimes : Feature
{
    private const float Reach = 24;
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(20);

    public Pastimes(ParkServer server) : base(server) => server.Clock.Every(Pause, () => server.Get<Scenes>().All, Begin);

    private void Begin(Scene scene)
    {
        if (scene is not { Type: "park", HasGuests: true }) return;
        // Next(3) yields 0, 1 or 2, so fishing gets two turns in three. If the chosen game has no
        // free spot, the turn passes without trying the other.
        if (Server.Random.Next(3) > 0) Play(scene, FacilityType.Tfishing, Server.Get<Fishing>().FindFree(scene));
        else Play(scene, FacilityType.TbasketballMachine, Server.Get<Basketball>().FindFree(scene));
    }

    private void Play(Scene scene, FacilityType kind, (int Id, Vector3 Place, float Yaw)? spot)
    {
        if (spot is not { } free) return;
        Server.Get<Residents>().Send(scene, free.Place, Reach, isTalkLeft: false, resident =>
        {
            Residents.Turn(resident, free.Yaw);
            Server.Get<Facilities>().Start(resident, scene, new CSFacilityStart { Type = kind, Id = free.Id });
        });
    }
}
