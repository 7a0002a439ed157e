using DefProto;

namespace Client;

/// <summary>The guide book's button on the main screen. It is highlighted when there are new pages or prizes.</summary>
public sealed class MainUIParkGuide : Component
{
    public SceneObject m_FacilityEffectObj;
    public SceneObject m_ActivityEffectObj;

    public void SetEffectState()
    {
        var data = ParkDataManager.Instance;
        m_FacilityEffectObj.IsActive = data.ParkGuideTip == ParkGuideType.PgtFacility || data.ParkGuideCanGetReward;
        m_ActivityEffectObj.IsActive = data.ParkGuideTip == ParkGuideType.PgtActivity;
    }

    protected override void OnStart()
    {
        SetEffectState();
        EventDispatcher.Instance.AddListener(EventType.ParkGuideTip, SetEffectState);
        EventDispatcher.Instance.AddListener(EventType.ParkGuideTaskCanGetAward, SetEffectState);
    }
}
