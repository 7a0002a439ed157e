using DefProto;
using Tables;

namespace Server;

/// <summary>
/// One kind of ride or game: who may get on, and what becomes of them. Each scene has its own state of it, kept with
/// <see cref="Scene.Get{T}"/>. What all kinds have in common, <see cref="Facilities"/> does: it asks whether the players
/// are free, brings pairs together, takes the money, and takes players off who leave.
/// </summary>
public abstract class Ride : Feature, IOccupation
{
    private protected static readonly Refusal Full = new("OBE-310", "all places are taken");

    protected Ride(ParkServer server, FacilityType kind) : base(server)
    {
        Kind = kind;
        server.Get<Facilities>().Add(this);
    }

    public FacilityType Kind { get; }

    /// <summary>Players take their seats before one of them starts a game.</summary>
    public virtual bool StartsFromSeats => false;

    /// <summary>Whether the park has a ride of this kind with this id.</summary>
    public abstract bool Has(Scene scene, int id);

    /// <summary>Whether a player is on the ride, or waits for it.</summary>
    public abstract bool Holds(Scene scene, Player player);

    bool IOccupation.Occupies(Resident resident) => Keeps(resident);

    internal virtual bool Keeps(Resident resident) => resident.Scene is { } scene && Holds(scene, resident);

    /// <summary>Why so many riders can't get on now; none when they can.</summary>
    public abstract Refusal? Refuse(Scene scene, int riders, CSFacilityStart request);

    /// <summary>Whether the player stands near enough for what they ask.</summary>
    public virtual bool IsInReach(Scene scene, Player player, CSFacilityStart request) => true;

    /// <summary>A couple earns points for their lucky bag by getting on, and not by what they achieve then.</summary>
    public virtual bool RewardsCoupleOnBoarding => true;

    /// <summary>Whether somebody who is taken along is asked first.</summary>
    public virtual bool AsksGuest => true;

    /// <summary>Why one can't take the other along; none when they can.</summary>
    public virtual Refusal? RefusePair(Player inviter, Player guest) => null;

    /// <summary>Takes riders on, who are free, have paid and were not refused.</summary>
    /// <param name="riders">One, or two who go together: first who invited.</param>
    /// <param name="channel">Where two can talk.</param>
    public abstract SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel);

    /// <summary>Frees the place of a player who is on the ride. All others hear of it.</summary>
    public abstract void Leave(Scene scene, Player player);

    /// <summary>Who rides with somebody, so near that they hear each other, and need not wait for them: else they are mates.</summary>
    internal virtual IEnumerable<long> GetRidersBeside(Scene scene, Player rider) => [];

    /// <summary>Adds how all rides of the kind stand, for those who come in.</summary>
    public abstract void Describe(Scene scene, SCFacilityStatePush states);

    /// <summary>A player wants to get off. Rides that nobody can leave under way refuse.</summary>
    public virtual Refusal? Exit(Scene scene, Player player, int id)
    {
        if (Holds(scene, player)) Leave(scene, player);
        return null;
    }

    public virtual Refusal? Ready(Scene scene, Player player, int id) => null;

    public virtual Refusal? Act(Scene scene, Player player, CSFacilityAction action) => Facilities.NoRide;

    public virtual int Price(bool isPair) =>
        Server.Tables.Get<TableFacility>()?.Rows.Find(row => row.ID == (int)Kind) is { } row ? isPair ? row.DoublePrice
            : row.SinglePrice
            : 0;

    /// <summary>What a resident may do here by themselves now, or nothing.</summary>
    internal virtual ResidentActivity? FindPastime(Scene scene) => null;

    /// <summary>Where everybody gets on alone, its id: a companion rides along, too, and nobody else who rides is their company.</summary>
    internal virtual int? SingleBoardingId => null;

    /// <summary>How a companion gets on; none when no place is left, or they wouldn't.</summary>
    internal CSFacilityStart? FindFreePlace(Scene scene) =>
        SingleBoardingId is { } id && new CSFacilityStart { Type = Kind, Id = id } is var request && Refuse(scene, 1, request) is null
            ? request : null;

    /// <summary>The seat that a player asks for, or the next free one: friends who get on together are shown the same one.</summary>
    protected static int? FindSeat(CSFacilityStart request, int seats, Predicate<int> isFree)
    {
        if (request.SlotsId < 0 || request.SlotsId >= seats) return null;
        for (var i = 0; i < seats; i++)
        {
            var seat = (request.SlotsId + i) % seats;
            if (isFree(seat)) return seat;
        }
        return null;
    }

    /// <summary>Whoever was asked along may have been far away: friends who follow them wait where they get off.</summary>
    protected static void Bring(Scene scene, IEnumerable<Player> guests, Vector3 exit)
    {
        foreach (var guest in guests)
        {
            guest.Transform = new PlayerTransform { Position = exit };
            scene.Move(guest);
        }
    }

    /// <summary>Somebody is off; a resident beside the ride's exit: who rode with them comes out there.</summary>
    protected void LetOff(Player rider, Vector3 exit)
    {
        if (rider is Resident { Scene: { } scene } resident) Server.Get<Residents>().Teleport(resident, scene, exit + Vector3.UnitX);
    }

    /// <summary>Tells everybody in a scene how all rides of the kind stand now.</summary>
    protected void Push(Scene scene)
    {
        var states = new SCFacilityStatePush();
        Describe(scene, states);
        Push(scene, states);
    }

    /// <summary>Tells everybody in a scene how something stands now.</summary>
    protected static void Push(Scene scene, SCFacilityStatePush states) => scene.Push("room.facility.state_push", states);
}
