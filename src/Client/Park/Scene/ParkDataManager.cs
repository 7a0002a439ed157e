namespace Client;

/// <summary>What the park knows of its rides and of who sits where.</summary>
public sealed partial class ParkDataManager : Singleton<ParkDataManager>, IOnClear
{
    public bool IsBanLeaveAndTrans => false;

    public bool IsEnableGrabBtnClick => true;

    public bool IsEnableJump => true;

    public bool IsEnableMove => true;

    public void Init() { }

    public void PrepareParkGuide() { }

    public void InitFacilityGoodsInfo(IEnumerable<DefProto.FacilityData> facilities) { }

    public bool IsInFacility(long uid) => false;

    public void UpdateBoatOpenTimes(DefProto.FacilityData record) { }

    public void OnSCFacilityInvitePush(DefProto.SCFacilityInvitePush push) { }

    public void UpdateFacilityStatePush(DefProto.SCFacilityStatePush push) { }

    public void OnSCFacilityReplyPush(DefProto.SCFacilityReplyPush push) { }

    public void OnBecomeCouplePush(DefProto.SCCouplePush push) { }

    public void UpdateParkGuideData(DefProto.ParkGuide.Types.Info info) { }

    public void OnClear() { }
}
