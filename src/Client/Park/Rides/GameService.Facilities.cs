/*
 * Packs ride requests into messages and sends them by route, with the answer coming back through
 * succ or err. Getting on, waiting, sitting down and becoming a couple share the route
 * "room.facility.start" and differ in the fields they fill. The actions of fishing, basketball,
 * the maze and the buckets all pass through OnSendCSFacilityAction. Type and ID together name the
 * ride, so a later request must repeat the pair that started it.
 */
using DefProto;

namespace GameServer;

/// <summary>Sends requests about rides, for example to get on, to get off, or to invite someone.</summary>
public sealed partial class GameService
{
    /// <summary>Gets on a ride, or invites someone to it. The player can't move until the server has answered.</summary>
    public void OnSendCSFacilityStart(
        FacilityType type, int id, ModelType modelType, long inviteUid, int slotsId,
        Action<SCFacilityStart>? succ = null, Action<string, string>? err = null, long boxId = 0)
    {
        // Callers that leave out boxId send 0, which is also what an integer field holds when it
        // is not set.
        var request = new CSFacilityStart
        {
            Type = type,
            Id = id,
            ModelType = modelType,
            InviteUid = inviteUid,
            SlotsId = slotsId,
            AirdropBoxId = boxId,
        };
        AskWhileStandingStill("room.facility.start", request, succ, err);
    }

    /// <summary>Tells the server that the player has found a ride taken, so that the current player lets them go first next time.</summary>
    public void WaitForRide(FacilityType type, int id) =>
        Ask<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = type, Id = id, IsWaiting = true }, null, (_, _) => { });

    /// <summary>Takes a seat on a bench, a deck chair or a swing.</summary>
    /// <param name="chairCount">The number of seats on it.</param>
    public void OnSendCSChairFacilityStart(
        FacilityType type, int id, int chairCount, Action<SCFacilityStart>? succ = null, Action<string, string>? err = null) =>
        Ask("room.facility.start", new CSFacilityStart { Type = type, Id = id, MaxSlotsCount = chairCount }, succ, err);

    /// <summary>
    /// The payer is sent separately from the invited player, so the two can differ. The machine ID
    /// is a constant, not one taken from an object in the scene.
    /// </summary>
    public void InviteBecomeCouple(
        long inviteUid, long payerUid, Action<SCFacilityStart>? succ = null, Action<string, string>? err = null) =>
        Ask(
            "room.facility.start",
            new CSFacilityStart
            {
                Type = FacilityType.TbecomeCouple, Id = BecomeCoupleMachineID, InviteUid = inviteUid, PayerUid = payerUid
            },
            succ, err);

    public void OnSendCSFacilityReady(
        FacilityType type, int id, Action<SCFacilityReady>? succ = null, Action<string, string>? err = null) =>
        Ask("room.facility.ready", new CSFacilityReady { Type = type, Id = id }, succ, err);

    /// <summary>
    /// Parts that stay null are left out of the message, so a caller passes only what its ride
    /// needs. With none of them, as for the maze, the request carries just the type and the ID.
    /// </summary>
    public void OnSendCSFacilityAction(
        FacilityType type, int id, CSFacilityAction.Types.SendGift? sendGift = null,
        CSFacilityAction.Types.KnifeStabbing? knifeStabbing = null,
        BasketballMachineState.Types.BasketballShot? shot = null, CSFacilityAction.Types.BasketballResult? result = null,
        Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        Ask("room.facility.action", new CSFacilityAction
        {
            Type = type,
            Id = id,
            SendGift = sendGift,
            KnifeStabbing = knifeStabbing,
            BasketballShot = shot,
            BasketballResult = result,
        }, succ, err);

    /// <summary>
    /// Sends the throw and its score in one request, so the server gets both together.
    /// </summary>
    public void OnSendCSFacilityBasketballAction(
        int id, Vector3 shot, int forceMode, int score, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        OnSendCSFacilityAction(
            FacilityType.TbasketballMachine, id,
            shot: new BasketballMachineState.Types.BasketballShot { Dat = shot, ForceMode = forceMode },
            result: new CSFacilityAction.Types.BasketballResult { Scores = score }, succ: succ, err: err);

    /// <summary>
    /// Claims the reward of the course. No extra part is needed, because the type Tmaze and the ID
    /// already say what is claimed.
    /// </summary>
    public void OnSendCSFacilityChallengeReward(int id, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        OnSendCSFacilityAction(FacilityType.Tmaze, id, succ: succ, err: err);

    /// <summary>
    /// Names the receiver of the catch in a SendGift part. That part is added whatever targetUid
    /// is, even for 0.
    /// </summary>
    public void OnSendCSFacilityFishing(
        int id, long targetUid, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        OnSendCSFacilityAction(
            FacilityType.Tfishing, id, new CSFacilityAction.Types.SendGift { TargetUid = targetUid }, succ: succ, err: err);

    /// <summary>
    /// Takes no callbacks, so the caller isn't told how the request ended.
    /// </summary>
    public void OnSendCSFAcilityPopUpBucket(int bucketId, int holeIndex) =>
        OnSendCSFacilityAction(
            FacilityType.TpopUpBucket, bucketId, knifeStabbing: new CSFacilityAction.Types.KnifeStabbing { Hole = holeIndex });

    /// <summary>
    /// Drops the answer's content and only reports that it came. The lambda doesn't reveal the type
    /// of the answer, so it has to be given to Ask explicitly.
    /// </summary>
    public void OnSendCSFacilityCancel(FacilityType type, int id, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCFacilityCancel>("room.facility.cancel", new CSFacilityCancel { Type = type, Id = id }, _ => succ?.Invoke(), err);

    /// <summary>
    /// Accepting and declining use the same request and differ in isAgree. The inviter's uid says
    /// whose invitation is answered.
    /// </summary>
    public void OnSendCSFacilityReply(
        FacilityType type, int id, long inviterUid, bool isAgree, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCFacilityReply>(
            "room.facility.reply", new CSFacilityReply { Type = type, Id = id, InviterUid = inviterUid, IsAgree = isAgree },
            _ => succ?.Invoke(), err);

    public void OnSendCSFacilityExit(FacilityType type, int id, Action<SCFacilityExit>? succ = null, Action<string, string>? err = null) =>
        Ask("room.facility.exit", new CSFacilityExit { Type = type, Id = id }, succ, err);

    /// <summary>
    /// Must use the same type and machine ID as InviteBecomeCouple, or the server would be asked to
    /// end a different ride.
    /// </summary>
    public void ExitBecomeCouple(Action<SCFacilityExit>? succ = null, Action<string, string>? err = null) =>
        OnSendCSFacilityExit(FacilityType.TbecomeCouple, BecomeCoupleMachineID, succ, err);
}
