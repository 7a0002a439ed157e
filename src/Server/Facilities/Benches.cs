using DefProto;
using Engine;

namespace Server;

/// <summary>Benches, deck chairs and swings: whoever wants to sit gets the first free place.</summary>
public sealed class Benches(ParkServer server) : Ride(server, FacilityType.Tbench)
{
    private static readonly TimeSpan RestTime = TimeSpan.FromSeconds(50);

    /// <summary>More places than this no seat has, whatever a client says.</summary>
    private const int MostPlaces = 8;

    public override bool Has(Scene scene, int id) => FindAll(scene).ContainsKey(id);

    public override bool Holds(Scene scene, Player player) => FindSeat(scene, player) is not null;

    internal override IEnumerable<long> GetRidersBeside(Scene scene, Player rider) => FindSeat(scene, rider)?.PlayerId.Values ?? [];

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        (scene.Get<Seats>().All.GetValueOrDefault(request.Id)?.PlayerId.Count ?? 0) < Math.Min(request.MaxSlotsCount, MostPlaces)
            ? null
            : Full;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var seats = scene.Get<Seats>().All;
        if (!seats.TryGetValue(request.Id, out var seat)) seats.Add(request.Id, seat = new BenchState { Id = request.Id });
        if (seat.PlayerId.Count == 0) seat.BeginTimestamp = Server.Clock.Milliseconds;
        var place = 0;
        while (seat.PlayerId.ContainsKey(place)) place++;
        seat.PlayerId.Add(place, riders[0].Uid);
        Push(scene, new SCFacilityStatePush { Benches = { { seat.Id, seat } } });
        return new SCFacilityStart();
    }

    public override void Leave(Scene scene, Player player)
    {
        if (FindSeat(scene, player) is not { } seat) return;
        seat.PlayerId.Remove(seat.PlayerId.First(place => place.Value == player.Uid).Key);
        Push(scene, new SCFacilityStatePush { Benches = { { seat.Id, seat } } });
    }

    public override Refusal? Exit(Scene scene, Player player, int id)
    {
        if (Holds(scene, player)) Leave(scene, player);
        // Who comes back after a lost connection may believe that they still sit there.
        else
        {
            player.Push(
                "room.facility.state_push",
                new SCFacilityStatePush
                {
                    Benches = { { id, scene.Get<Seats>().All.GetValueOrDefault(id) ?? new BenchState { Id = id } } }
                });
        }
        return null;
    }

    public override void Describe(Scene scene, SCFacilityStatePush states) => states.Benches.Add(scene.Get<Seats>().All);

    internal override ResidentActivity? FindPastime(Scene scene)
    {
        var seats = scene.Get<Seats>().All;
        var free = FindAll(scene).Where(seat => seats.GetValueOrDefault(seat.Key) is not { PlayerId.Count: > 0 }).ToList();
        if (free.Count == 0) return null;
        var (id, seat) = free[Server.Random.Next(free.Count)];
        return new ResidentActivity(
            new CSFacilityStart { Type = Kind, Id = id, MaxSlotsCount = 1 }, seat.Find("Exit")!.Transform.Position, Length: RestTime);
    }

    /// <summary>How one sits down beside somebody; none when they don't sit here, or no place is left.</summary>
    internal CSFacilityStart? FindPlaceBeside(Scene scene, Player player)
    {
        if (FindSeat(scene, player) is not { } seat) return null;
        var chair = FindAll(scene)[seat.Id].Components.OfType<Note>().First(note => note.Kind == "ParkChairControl");
        var request = new CSFacilityStart { Type = Kind, Id = seat.Id, MaxSlotsCount = chair.Texts["m_SitTrans"].Split(' ').Length };
        return Refuse(scene, 1, request) is null ? request : null;
    }

    private static IReadOnlyDictionary<int, SceneObject> FindAll(Scene scene) => scene.Map.FindAll("ParkChairControl", "m_BuildingId");

    private static BenchState? FindSeat(Scene scene, Player player) =>
        scene.Get<Seats>().All.Values.FirstOrDefault(seat => seat.PlayerId.Values.Contains(player.Uid));

    private sealed class Seats
    {
        public Dictionary<int, BenchState> All { get; } = [];
    }
}
