/*
 * Keeps track of who sits where in the park, with one BenchState per bench id in the scene's
 * Seats. Facilities finds the ride through Exists and asks CanUse and CheckStart before StartRide
 * gives the player a place, and RemovePlayer frees that place again. Both then push the changed
 * bench to the scene. An entry stays in Seats after the last person gets up, so a bench is in use
 * when its PlayerId has values, not when an entry exists.
 */
using DefProto;
using Engine;

namespace Server;

/// <summary>The benches, deck chairs and swings in the park. Players who sit down get the first free place.</summary>
public sealed class Benches(ParkServer server) : Ride(server, FacilityType.Tbench)
{
    private static readonly TimeSpan ResidentRestTime = TimeSpan.FromSeconds(50);

    public override bool Exists(Scene scene, int id) => GetBenchObjects(scene).ContainsKey(id);

    public override bool IsUsedBy(Scene scene, Player player) => FindBench(scene, player) is not null;

    internal override IEnumerable<long> FindNearbyRiderUids(Scene scene, Player rider) => FindBench(scene, rider)?.PlayerId.Values ?? [];

    /// <summary>Players who have blocked each other can't sit on the same bench.</summary>
    public override bool CanUse(Scene scene, Player player, CSFacilityStart request) =>
        scene.Get<Seats>().All.GetValueOrDefault(request.Id) is not { } seat
            || !Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player).Overlaps(seat.PlayerId.Values);

    /// <summary>
    /// The id must have passed Exists, because CountPlaces looks the bench up by key and throws for
    /// an unknown one. The lower of the request's MaxSlotsCount and the bench's own places is the
    /// limit: with two people on a bench of three places and a MaxSlotsCount of 2, 2 &lt; 2 fails
    /// and the answer is Full.
    /// </summary>
    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        (scene.Get<Seats>().All.GetValueOrDefault(request.Id)?.PlayerId.Count ?? 0)
            < Math.Min(request.MaxSlotsCount, CountPlaces(scene, request.Id))
            ? null
            : Full;

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var seats = scene.Get<Seats>().All;
        if (!seats.TryGetValue(request.Id, out var seat)) seats.Add(request.Id, seat = new BenchState { Id = request.Id });
        // The time belongs to the bench, not the person: later sitters share it, and it starts
        // again once the bench has been empty.
        if (seat.PlayerId.Count == 0) seat.BeginTimestamp = Server.Clock.Milliseconds;
        // The keys of PlayerId are place numbers, so a gap is filled before a higher place is
        // used. With 0 and 2 taken, the newcomer gets 1.
        var place = 0;
        while (seat.PlayerId.ContainsKey(place)) place++;
        seat.PlayerId.Add(place, riders[0].Uid);
        PushState(scene, new SCFacilityStatePush { Benches = { { seat.Id, seat } } });
        return new SCFacilityStart();
    }

    public override void RemovePlayer(Scene scene, Player player)
    {
        if (FindBench(scene, player) is not { } seat) return;
        // Removing the entry by its key leaves the others on their places.
        seat.PlayerId.Remove(seat.PlayerId.First(place => place.Value == player.Uid).Key);
        PushState(scene, new SCFacilityStatePush { Benches = { { seat.Id, seat } } });
    }

    public override Refusal? RequestExit(Scene scene, Player player, int id)
    {
        if (IsUsedBy(scene, player)) RemovePlayer(scene, player);
        // After a lost connection, the client may still show its player on the bench, so send the current state.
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

    public override void AddStates(Scene scene, SCFacilityStatePush states) => states.Benches.Add(scene.Get<Seats>().All);

    internal override ResidentActivity? FindResidentActivity(Scene scene)
    {
        var seats = scene.Get<Seats>().All;
        // Residents choose among benches where nobody sits, which includes those whose entry
        // remains with an empty PlayerId.
        var free = GetBenchObjects(scene).Where(seat => seats.GetValueOrDefault(seat.Key) is not { PlayerId.Count: > 0 }).ToList();
        if (free.Count == 0) return null;
        var (id, seat) = free[Server.Random.Next(free.Count)];
        // With a limit of 1, CheckStart refuses the resident if someone has sat down there in the
        // meantime, because 1 < 1 fails.
        return new ResidentActivity(
            new CSFacilityStart { Type = Kind, Id = id, MaxSlotsCount = 1 }, seat.Find("Exit")!.Transform.Position,
            Duration: ResidentRestTime);
    }

    /// <summary>Returns a request that makes a resident sit down beside a player, or null if that isn't possible.</summary>
    internal CSFacilityStart? CreateRequestToSitBeside(Scene scene, Player player)
    {
        if (FindBench(scene, player) is not { } seat) return null;
        // Asking for the bench's full number of places leaves its real capacity as the limit in
        // CheckStart.
        var request = new CSFacilityStart { Type = Kind, Id = seat.Id, MaxSlotsCount = CountPlaces(scene, seat.Id) };
        return CheckStart(scene, 1, request) is null ? request : null;
    }

    private static IReadOnlyDictionary<int, SceneObject> GetBenchObjects(Scene scene) =>
        scene.Map.FindNumberedObjects("ParkChairControl", "m_BuildingId");

    /// <summary>
    /// Counts the entries in the space-separated m_SitTrans setting of the bench's ParkChairControl
    /// component.
    /// </summary>
    private static int CountPlaces(Scene scene, int id) =>
        GetBenchObjects(scene)[id].Components.OfType<OmittedComponent>().First(note => note.Kind == "ParkChairControl")
            .SettingTexts["m_SitTrans"].Split(' ').Length;

    private static BenchState? FindBench(Scene scene, Player player) =>
        scene.Get<Seats>().All.Values.FirstOrDefault(seat => seat.PlayerId.Values.Contains(player.Uid));

    private sealed class Seats
    {
        public Dictionary<int, BenchState> All { get; } = [];
    }
}
