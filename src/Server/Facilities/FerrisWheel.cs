/*
 * Puts riders into the cabins of one ferris wheel and lets them out after a full turn. The scene's
 * Wheel holds the occupied cabins by number, so a missing number means a free cabin. StartRide
 * takes the free cabin nearest to boarding and schedules the end of the ride on the server clock.
 * RemovePlayer can empty a cabin sooner, so the scheduled step first checks that its cabin is
 * still there.
 */
using DefProto;
using Cabin = DefProto.FerrisWheelState.Types.Cabin;

namespace Server;

/// <summary>The ferris wheel. It turns all the time, and each cabin takes one or two riders around once.</summary>
public sealed class FerrisWheel(ParkServer server) : Ride(server, FacilityType.TferrisWheel)
{
    private const int Id = 2001;
    private const int CabinCount = 12;

    /// <summary>Time for one full turn. The wheel's animation on the clients has the same length.</summary>
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(60);

    /// <summary>
    /// Derived from the clock alone, so StartRide and AddStates agree on it. At 75,000 ms, 15,000
    /// ms of the turn have passed, which gives 90 degrees.
    /// </summary>
    private double Angle => Server.Clock.Milliseconds % TurnTime.TotalMilliseconds / TurnTime.TotalMilliseconds * 360;

    public override bool Exists(Scene scene, int id) => id == Id;

    public override bool IsUsedBy(Scene scene, Player player) => FindCabin(scene, player) is not null;

    internal override IEnumerable<long> FindNearbyRiderUids(Scene scene, Player rider) => FindCabin(scene, rider)?.PlayerId ?? [];

    /// <summary>
    /// One cabin holds the whole party, so riderCount doesn't matter. StartRide needs this check,
    /// because its search for a cabin throws when all twelve are occupied.
    /// </summary>
    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        scene.Get<Wheel>().Cabins.Count < CabinCount ? null : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        // Find the cabin at the bottom. The first cabin is at the top when the angle is 0, and the others follow in order.
        var lowest = (int)Math.Round(Angle / 360 * CabinCount) + CabinCount / 2;
        var cabins = scene.Get<Wheel>().Cabins;
        // Starts at the lowest cabin and tries the following numbers, wrapping after 11. At 90
        // degrees, lowest is 3 + 6 = 9, so the order is 9, 10, 11, 0 and so on.
        var id = Enumerable.Range(lowest, CabinCount).Select(number => number % CabinCount).First(number => !cabins.ContainsKey(number));
        var cabin = new Cabin { CabinId = id, PlayerId = { riders.Select(rider => rider.Uid) }, ChannelUid = voiceRoomUid };
        cabins.Add(id, cabin);
        MoveInviteesToExit(scene, riders.Skip(1), GetExitPosition(scene));
        PushState(scene);
        Server.Clock.RunAfter(TurnTime, () =>
        {
            // If the riders left early, the number may already belong to a new party. Comparing
            // the cabin object, not just its number, keeps this timer from ending their ride.
            if (cabins.GetValueOrDefault(id) != cabin) return;
            foreach (var rider in riders)
                if (cabin.PlayerId.Contains(rider.Uid)) MoveResidentToExit(rider, GetExitPosition(scene));
            cabins.Remove(id);
            PushState(scene);
        });
        return new SCFacilityStart { ChannelUid = voiceRoomUid };
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        // A remaining rider keeps the cabin until the turn ends, while an empty one is free for
        // others at once.
        if (FindCabin(scene, player) is not { } cabin) return;
        cabin.PlayerId.Remove(player.Uid);
        if (cabin.PlayerId.Count == 0) scene.Get<Wheel>().Cabins.Remove(cabin.CabinId);
        MoveResidentToExit(player, GetExitPosition(scene));
        PushState(scene);
    }

    /// <summary>Riders can't get off early. The ride ends by itself after one turn.</summary>
    public override Refusal? RequestExit(Scene scene, Player player, int id) => IsUsedBy(scene, player) ? Full : null;

    public override void AddStates(Scene scene, SCFacilityStatePush states) => states.FerrisWheels.Add(Id, new FerrisWheelState
    {
        Id = Id,
        Cabins = { scene.Get<Wheel>().Cabins },
        Angle = Angle,
        AngleSpeed = 360 / TurnTime.TotalSeconds,
    });

    /// <summary>
    /// Offered even when the wheel is full, so CheckStart has to decide whether the resident can
    /// board.
    /// </summary>
    internal override ResidentActivity? FindResidentActivity(Scene scene) =>
        new(new CSFacilityStart { Type = Kind, Id = Id }, GetExitPosition(scene));

    /// <summary>
    /// Riders can join the voice room of their own cabin, not that of another one.
    /// </summary>
    internal override bool CanJoinVoiceRoom(Player player, string room) =>
        player.Scene is { } scene && FindCabin(scene, player)?.ChannelUid == room;

    private static Vector3 GetExitPosition(Scene scene) => scene.Map.FindObject("FerrisWheel/Exit").Transform.Position;

    private static Cabin? FindCabin(Scene scene, Player player) =>
        scene.Get<Wheel>().Cabins.Values.FirstOrDefault(cabin => cabin.PlayerId.Contains(player.Uid));

    private sealed class Wheel
    {
        public Dictionary<int, Cabin> Cabins { get; } = [];
    }
}
