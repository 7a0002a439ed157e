using DefProto;

namespace Client;

/// <summary>The main screen's way to the guide book; it draws the eye to news and prizes.</summary>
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
