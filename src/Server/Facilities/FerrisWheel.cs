using DefProto;
using Cabin = DefProto.FerrisWheelState.Types.Cabin;

namespace Server;

/// <summary>The ferris wheel: it turns all the time, and each cabin takes one party around once.</summary>
public sealed class FerrisWheel(ParkServer server) : Ride(server, FacilityType.TferrisWheel)
{
    private const int Id = 2001;
    private const int Cabins = 12;

    /// <summary>The wheel's clip on the clients has the same length.</summary>
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(60);

    private double Angle => Server.Clock.Milliseconds % TurnTime.TotalMilliseconds / TurnTime.TotalMilliseconds * 360;

    public override bool Has(Scene scene, int id) => id == Id;

    public override bool Holds(Scene scene, Player player) => FindCabin(scene, player) is not null;

    internal override IEnumerable<long> GetRidersBeside(Scene scene, Player rider) => FindCabin(scene, rider)?.PlayerId ?? [];

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        scene.Get<Wheel>().Cabins.Count < Cabins ? null : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        // The first cabin is at the top when the angle is 0; they come down one after the other.
        var lowest = (int)Math.Round(Angle / 360 * Cabins) + Cabins / 2;
        var cabins = scene.Get<Wheel>().Cabins;
        var id = Enumerable.Range(lowest, Cabins).Select(number => number % Cabins).First(number => !cabins.ContainsKey(number));
        var cabin = new Cabin { CabinId = id, PlayerId = { riders.Select(rider => rider.Uid) }, ChannelUid = channel };
        cabins.Add(id, cabin);
        Bring(scene, riders.Skip(1), ExitOf(scene));
        Push(scene);
        Server.Clock.After(TurnTime, () =>
        {
            if (cabins.GetValueOrDefault(id) != cabin) return;
            foreach (var rider in riders)
                if (cabin.PlayerId.Contains(rider.Uid)) LetOff(rider, ExitOf(scene));
            cabins.Remove(id);
            Push(scene);
        });
        return new SCFacilityStart { ChannelUid = channel };
    }

    public override void Leave(Scene scene, Player player)
    {
        if (FindCabin(scene, player) is not { } cabin) return;
        cabin.PlayerId.Remove(player.Uid);
        if (cabin.PlayerId.Count == 0) scene.Get<Wheel>().Cabins.Remove(cabin.CabinId);
        LetOff(player, ExitOf(scene));
        Push(scene);
    }

    /// <summary>Nobody gets out up there: the ride ends by itself.</summary>
    public override Refusal? Exit(Scene scene, Player player, int id) => Holds(scene, player) ? Full : null;

    public override void Describe(Scene scene, SCFacilityStatePush states) => states.FerrisWheels.Add(Id, new FerrisWheelState
    {
        Id = Id,
        Cabins = { scene.Get<Wheel>().Cabins },
        Angle = Angle,
        AngleSpeed = 360 / TurnTime.TotalSeconds,
    });

    internal override ResidentActivity? FindPastime(Scene scene) => new(new CSFacilityStart { Type = Kind, Id = Id }, ExitOf(scene));

    internal override bool MayHear(Player player, string room) => player.Scene is { } scene && FindCabin(scene, player)?.ChannelUid == room;

    private static Vector3 ExitOf(Scene scene) => scene.Map.Find("FerrisWheel/Exit").Transform.Position;

    private static Cabin? FindCabin(Scene scene, Player player) =>
        scene.Get<Wheel>().Cabins.Values.FirstOrDefault(cabin => cabin.PlayerId.Contains(player.Uid));

    private sealed class Wheel
    {
        public Dictionary<int, Cabin> Cabins { get; } = [];
    }
}
