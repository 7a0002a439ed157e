/*
 * Hands server messages about machine states, finishes, the end of a race and new rounds straight
 * to ParkourDataManager and keeps no state itself. Each method is bound to a message by the name
 * in its Push attribute, so that name and the parameter type must fit together.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.machine.state_push")]
    private void OnSCParkourMachineStatePush(SCMachineStatePush push) => ParkourDataManager.Instance.UpdateMachineState(push);

    [Push("room.parkour.end_push")]
    private void OnSCParkourGameEndPush(SCParkourEndPush push) => ParkourDataManager.Instance.OnMatchEndPush(push);

    [Push("room.parkour.renew_push")]
    private void OnSCParkourRenewPush(SCParkourRenewPush push) => ParkourDataManager.Instance.SetSCParkourRenewPush(push);

    [Push("room.parkour.finish_push")]
    private void OnSCParkourGameTeamFinishPush(SCParkourFinishPush push) => ParkourDataManager.Instance.OnMatchTeamFinishPush(push);

    [Push("room.machine.sync_push")]
    private void OnSCMachineSyncPush(SCMachineSyncPush push) => ParkourDataManager.Instance.UpdateMachineSync(push);
}
