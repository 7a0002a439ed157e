/*
 * Links the fish arena to the server in both directions. The public methods wrap an action in a
 * message and hand it to Ask with its route, while the private push handlers pass what they
 * receive on, unchanged, through EventDispatcher. SubGameFishIO and FishBase listen for several of
 * these events, so the match changes there and not here. Listeners are registered for the payload
 * type that is dispatched here, so the two have to change together.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    /// <summary>Reports that a fish has touched an object that it can pick up.</summary>
    public void FishIOTakeProp(
        long actionFishId, long propId, Action<SCFishIOTakeProp>? action_succ, Action<string, string>? action_error = null) =>
        Ask("room.fishio.takeprop", new CSFishIOTakeProp { FishId = actionFishId, PropId = { propId } }, action_succ, action_error);

    /// <summary>Reports that a fish has hit another fish's body with its weapon.</summary>
    public void FishIOHit(
        long actionFishId, long targetId, Action<SCFishIOHit>? action_succ, Action<string, string>? action_error = null) =>
        Ask("room.fishio.hit", new CSFishIOHit { FishId = actionFishId, TargetId = targetId }, action_succ, action_error);

    /// <summary>Sends the positions of the fish that this client controls.</summary>
    public void FishIOFishSync(List<FishBase.FishData> fishes)
    {
        var message = new CSFishIOFish();
        // Add throws on a duplicate key, so a fish may occur only once in the list.
        // FishesSyncUpdate fills it from FishDict, where the IDs are unique.
        foreach (var fish in fishes) message.Fish.Add(fish.Id, Describe(fish));
        Ask<SCFishIOFish>("room.fishio.fish", message, null);
    }

    public void FishIOAgain(bool wantsAnotherMatch) =>
        Ask<SCFishIOAgain>("room.fishio.again", new CSFishIOAgain { IsAgree = wantsAnotherMatch }, null);

    /// <summary>
    /// The arena is flat, so X, Y and the Z angle are enough. SyncTimestamp has to go along,
    /// because ApplyMovementData calls FollowRemotePosition only when this value differs from the
    /// last one it stored.
    /// </summary>
    private static FishIO.Types.Fish Describe(FishBase.FishData fish) => new()
    {
        Id = fish.Id,
        Position = new DefProto.Vector2 { X = fish.Position.X, Y = fish.Position.Y },
        Direction = new DefProto.Vector2 { X = fish.Direction.X, Y = fish.Direction.Y },
        Rotation = Angle.ToAngles(fish.Rotation).Z,
        Speed = fish.CurrentSpeed,
        SyncTimestamp = fish.SyncTimeStamp,
        Energy = fish.Energy,
    };

    [Push("room.fishio.info_push")]
    private void OnFishIOInfoPush(SCFishIOInfoPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOInfoPush, push);

    [Push("room.fishio.boss_push")]
    private void OnFishIOBossPush(SCFishIOBossPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOBossPush, push);

    [Push("room.fishio.rank_push")]
    private void OnFishIORankPush(SCFishIORankPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIORankPush, push);

    [Push("room.fishio.prop_push")]
    private void OnFishIOPropPush(SCFishIOPropPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOPropPush, push);

    [Push("room.fishio.hit_push")]
    private void OnFishIOHitPush(SCFishIOHitPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOHitPush, push);

    [Push("room.fishio.fish_push")]
    private void OnFishSyncPush(SCFishIOFishPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOFishPush, push);

    /// <summary>
    /// Fish subscribe to this event themselves in FishBase.Init and unsubscribe when they are
    /// cleared or destroyed, so one push reaches each living fish.
    /// </summary>
    [Push("room.fishio.energy_push")]
    private void OnFishEnergyPush(SCFishIOEnergyPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOEnergyChange, push);

    [Push("room.fishio.again_push")]
    private void OnFishIOAgainPush(SCFishIOAgainPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOAgainPush, push);
}
