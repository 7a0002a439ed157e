using DefProto;
using Tables;

namespace Server;

/// <summary>
/// A kind of ride or game in the park, such as the carousel or the chessboards. The <see cref="Facilities"/> class handles invitations and
/// payments.
/// </summary>
public abstract class Ride : Feature, IOccupation
{
    private protected static readonly Refusal Full = new("OBE-310", "all places are taken");

    protected Ride(ParkServer server, FacilityType kind) : base(server)
    {
        Kind = kind;
        server.Get<Facilities>().AddRide(this);
    }

    public FacilityType Kind { get; }

    /// <summary>Whether players must take their seats before one of them can start a game.</summary>
    public virtual bool StartsFromSeats => false;

    /// <summary>Whether players who have just used the ride must let a waiting player go first.</summary>
    internal virtual bool IsUsedInTurns => false;

    /// <summary>Returns whether there is a ride of this kind with this id in the scene.</summary>
    public abstract bool Exists(Scene scene, int id);

    /// <summary>Returns whether a player is on the ride, or waiting for it.</summary>
    public abstract bool IsUsedBy(Scene scene, Player player);

    bool IOccupation.Occupies(Resident resident) => KeepsBusy(resident);

    internal virtual bool KeepsBusy(Resident resident) => resident.Scene is { } scene && IsUsedBy(scene, resident);

    /// <summary>Returns why this number of riders can't get on now, or null if they can.</summary>
    public abstract Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request);

    /// <summary>Returns whether the player can use the ride. This may depend on where they are, and on who is there.</summary>
    public virtual bool CanUse(Scene scene, Player player, CSFacilityStart request) => true;

    /// <summary>Whether couples earn points as soon as they get on the ride.</summary>
    public virtual bool RewardsCoupleOnBoarding => true;

    /// <summary>Whether an invited player is asked before they get on.</summary>
    public virtual bool AsksInvitee => true;

    /// <summary>Returns why two players can't go on the ride together, or null if they can.</summary>
    public virtual Refusal? CheckPair(Player inviter, Player invitee) => null;

    /// <summary>
    /// Lets riders get on, or starts their game. The caller has already checked that this is possible, and has taken the money.
    /// </summary>
    /// <param name="riders">One rider, or the inviter followed by the invitee.</param>
    /// <param name="voiceRoomUid">The uid of the voice room in which two riders can talk.</param>
    public abstract SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid);

    /// <summary>Removes a player from the ride, and tells everyone in the scene.</summary>
    public abstract void RemovePlayer(Scene scene, Player player);

    /// <summary>Returns the uids of the riders who sit close enough to count as a rider's companions.</summary>
    internal virtual IEnumerable<long> FindNearbyRiderUids(Scene scene, Player rider) => [];

    /// <summary>Adds the state of all rides of this kind to a message for the clients.</summary>
    public abstract void AddStates(Scene scene, SCFacilityStatePush states);

    /// <summary>Handles a player's request to get off. Rides that players can't leave early refuse it.</summary>
    public virtual Refusal? RequestExit(Scene scene, Player player, int id)
    {
        if (IsUsedBy(scene, player)) RemovePlayer(scene, player);
        return null;
    }

    public virtual Refusal? TakeSeat(Scene scene, Player player, int id) => null;

    public virtual Refusal? PerformAction(Scene scene, Player player, CSFacilityAction action) => Facilities.NoRide;

    /// <summary>
    /// Returns the first time that isn't too close to those at which others leave. If players always left after the last of the others,
    /// guests who keep getting on and off could delay them forever.
    /// </summary>
    private protected static DateTimeOffset FindFreeTime(
        DateTimeOffset earliest, TimeSpan minInterval, IEnumerable<DateTimeOffset> otherTimes)
    {
        var time = earliest;
        foreach (var other in otherTimes.Order())
            if ((time - other).Duration() < minInterval) time = other + minInterval;
        return time;
    }

    public virtual int GetPrice(bool isPair) =>
        Server.Tables.Get<TableFacility>()?.Rows.Find(row => row.ID == (int)Kind) is { } row ? isPair ? row.DoublePrice
            : row.SinglePrice
            : 0;

    /// <summary>Returns what a resident can do alone on this ride now, or null.</summary>
    internal virtual ResidentActivity? FindResidentActivity(Scene scene) => null;

    /// <summary>The ride's id if residents can follow a player onto it, or null if they can't.</summary>
    internal virtual int? SingleBoardingId => null;

    /// <summary>Returns a request that lets a resident follow a player onto the ride, or null if that isn't possible now.</summary>
    internal CSFacilityStart? CreateRequestToFollowPlayer(Scene scene) =>
        SingleBoardingId is { } id && new CSFacilityStart { Type = Kind, Id = id } is var request && CheckStart(scene, 1, request) is null
            ? request : null;

    /// <summary>Returns the requested seat, or the next free one if it's taken. Returns null if all seats are taken.</summary>
    protected static int? FindFreeSeat(CSFacilityStart request, int seatCount, Predicate<int> isFree)
    {
        if (request.SlotsId < 0 || request.SlotsId >= seatCount) return null;
        for (var i = 0; i < seatCount; i++)
        {
            var seat = (request.SlotsId + i) % seatCount;
            if (isFree(seat)) return seat;
        }
        return null;
    }

    /// <summary>Brings invitees to the ride, because they may have accepted the invitation from far away.</summary>
    protected static void MoveInviteesToExit(Scene scene, IEnumerable<Player> invitees, Vector3 exit)
    {
        foreach (var invitee in invitees)
        {
            invitee.Transform = new PlayerTransform { Position = exit };
            scene.MarkMoved(invitee);
        }
    }

    /// <summary>Puts a resident beside the exit after the ride. Human players are moved by their own clients.</summary>
    protected void MoveResidentToExit(Player rider, Vector3 exit)
    {
        if (rider is Resident { Scene: { } scene } resident) Server.Get<Residents>().Teleport(resident, scene, exit + Vector3.UnitX);
    }

    /// <summary>Sends the state of all rides of this kind to everyone in a scene.</summary>
    protected void PushState(Scene scene)
    {
        var states = new SCFacilityStatePush();
        AddStates(scene, states);
        PushState(scene, states);
    }

    /// <summary>Sends the given ride states to everyone in a scene.</summary>
    protected static void PushState(Scene scene, SCFacilityStatePush states) => scene.Push("room.facility.state_push", states);
}
