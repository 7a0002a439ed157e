/*
 * Shows a warning button for each need of the dog that has run out, and a hint when one is tapped.
 * PetDogInfoUpdate does all the refreshing: it runs at the start, on pet and scene events, and
 * from OnFrame. Visibility has two levels, since content hides the whole group while each button
 * follows its own value.
 */
namespace Client;

/// <summary>Buttons on the main screen that appear when the couple's dog is hungry, dirty or sad at home.</summary>
public sealed class UIMainCpPet : Component
{
    private const int FramesBetweenUpdates = 10;
    private const float HintTime = 2;

    public SceneObject content;
    public Button m_PetSatietyBtn;
    public Button m_PetCleanlinessBtn;
    public Button m_PetMoodBtn;

    private static PetDataManager Pets => PetDataManager.Instance;

    public void PetDogInfoUpdate()
    {
        SetCpPetObjState(CanShowButtons() && Pets.HasPet);
        // Without dog data the buttons keep their last state, but the group has already been shown
        // or hidden.
        if (Pets.PetDogData is not { } dog) return;
        m_PetSatietyBtn.Object.IsActive = dog.FoodValue <= 0;
        m_PetCleanlinessBtn.Object.IsActive = dog.CleanValue <= 0;
        m_PetMoodBtn.Object.IsActive = dog.FeelValue <= 0;
    }

    public void SetCpPetObjState(bool show) => content.IsActive = show;

    public void OnClickSatiety() => Util.ShowFlyText($"可怜的{Pets.DogName}已经很久没有吃饭了，快点去宠物之家喂喂它吧", HintTime);

    public void OnClickCleanliness() => Util.ShowFlyText($"可怜的{Pets.DogName}感觉自己已经发臭了，快点去宠物之家帮它洗个澡吧", HintTime);

    public void OnClickMood() => Util.ShowFlyText($"你们已经好久没有陪可怜的{Pets.DogName}玩了，要知道狗狗也是会抑郁的啊", HintTime);

    protected override void OnStart()
    {
        PetDogInfoUpdate();
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, PetDogInfoUpdate);
        EventDispatcher.Instance.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
    }

    protected override void OnFrame()
    {
        // Looks only on every tenth frame, and asks IsOneHour last, when the buttons may be shown
        // at all.
        if (World.Time.Frame % FramesBetweenUpdates == 0 && Pets.HasPet && CanShowButtons() && Pets.IsOneHour()) PetDogInfoUpdate();
    }

    /// <summary>
    /// Limits the buttons to the park, and hides them while the player is in a boat or at the
    /// basketball machine.
    /// </summary>
    private static bool CanShowButtons() => SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene
        && ParkDataManager.Instance.GetPlayerFacility(DataManager.Instance.uid)
            is not (DefProto.Facility.Types.Type.Tboat or DefProto.Facility.Types.Type.TbasketballMachine);

    private void OnEnterScene(SceneType previousScene) => PetDogInfoUpdate();
}
