/*
 * Shows a heart over the tracked dog when the mood gained from walks reaches its maximum. InitData
 * supplies the dog, a PetDogInfoUpdate event decides whether the heart shows, and OnAfterFrame
 * keeps it above the dog on the screen.
 */
namespace Client;

/// <summary>A heart above the player's dog. It appears when walks can't improve the dog's mood any further that day.</summary>
[RunsAt(RunsAtAttribute.AfterCamera)]
public sealed class ParkPetTip : Component
{
    private const double Unknown = -1;

    public Vector3 tipOffset = new(0, 0.8f, 0);
    public SceneObject m_MoodObj;

    private SceneObject? m_TrackDog;
    private bool m_IsShow;
    private double m_CurrentMaxMood = Unknown;

    public void InitData(SceneObject dog) => m_TrackDog = dog;

    public void SetParent(SceneObject layer) => Object.SetParent(layer);

    protected override void OnStart()
    {
        m_MoodObj.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, UpdateHeartVisibility);
    }

    protected override void OnAfterFrame()
    {
        if (m_IsShow && m_TrackDog.IsAlive())
            m_MoodObj.SmartSetActive(PetBubble.TryMoveAbove(Object, m_TrackDog.Transform.Position + tipOffset, World.Visuals.MainCamera));
    }

    private void UpdateHeartVisibility()
    {
        var pets = PetDataManager.Instance;
        if (pets.PetHouseInfo is not { } house || !house.WalkiesAddedFeel.TryGetValue(DataManager.Instance.uid, out var mood)) return;
        var most = pets.GetMoodMax();
        // The heart needs a rise to the maximum between two updates. With a maximum of 20, a first
        // value of 20 is only recorded, 15 followed by 20 shows the heart, and another 20 hides
        // it.
        m_IsShow = m_CurrentMaxMood != Unknown && m_CurrentMaxMood != most && mood >= most;
        m_MoodObj.IsActive = m_IsShow;
        m_CurrentMaxMood = mood;
    }
}
