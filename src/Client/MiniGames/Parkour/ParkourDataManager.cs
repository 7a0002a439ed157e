namespace Client;

/// <summary>The parkour race that the player is in.</summary>
public sealed partial class ParkourDataManager : Singleton<ParkourDataManager>, IOnClear
{
    public long FennikBeginTimeStamp { get; set; }

    public bool IsFennikLogin => false;

    public void Init() { }

    public void SetMatchLoginState(int enterGameType) { }

    public void OnMatchEnterPush(DefProto.SCMatchEnterPush? push, bool isLogin) { }

    public void UpdateMachineState(DefProto.SCMachineStatePush push) { }

    public void UpdateMachineSync(DefProto.SCMachineSyncPush push) { }

    public void OnMatchEndPush(DefProto.SCParkourEndPush push) { }

    public void SetSCParkourRenewPush(DefProto.SCParkourRenewPush push) { }

    public void OnMatchTeamFinishPush(DefProto.SCParkourFinishPush push) { }

    public void OnClear() { }
}
