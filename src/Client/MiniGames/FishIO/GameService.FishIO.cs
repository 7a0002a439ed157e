using DefProto;

namespace GameServer;

public sealed partial class GameService
{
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

    [Push("room.fishio.energy_push")]
    private void OnFishEnergyPush(SCFishIOEnergyPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOEnergyChange, push);

    [Push("room.fishio.again_push")]
    private void OnFishIOAgainPush(SCFishIOAgainPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FishIOAgainPush, push);
}
