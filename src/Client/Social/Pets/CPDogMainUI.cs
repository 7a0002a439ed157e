/*
 * Switches the screen in the dog's home between its views as the mode of the home and the dog's
 * activity change. OnCreate registers for the events, and OnStart then applies the activity that
 * is already stored. A mode change picks the main, training or play view, while an activity change
 * starts or ends the bath or leads the player to the park. All views are switched through Show,
 * which hides the others before it shows one.
 */
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>The screen in the home of a couple's dog. It shows one view at a time, such as the bathroom.</summary>
public sealed class CPDogMainUI : SingletonOnce<CPDogMainUI>
{
    public SceneObject m_CPMainStateObj;
    public SceneObject m_AdoptDogObj;
    public SceneObject m_InstructObj;
    public SceneObject m_InteractiveModeObj;
    public SceneObject m_PetTitleTrans;
    public SceneObject m_BathroomObj;
    /// <summary>
    /// The banner isn't one of the views that replace each other. Showing any view turns it on, and
    /// hiding a single view leaves it on.
    /// </summary>
    public UIVoiceBannerController m_UIVoiceBanner;

    private UIAdopDog? adoptDogUI;
    /// <summary>
    /// Remembers that the bath was entered through SetBathMode, so that the end of another activity
    /// doesn't bring up the main view.
    /// </summary>
    private bool m_IsInBathe;
    /// <summary>
    /// The notice that the partner is walking the dog. It is kept so that the next change of
    /// activity can close it.
    /// </summary>
    private UIMsgSecondaryConfirm? m_UIMsgSecondaryConfirm;

    public UIAdopDog AdoptDogUI => adoptDogUI ??= m_AdoptDogObj.Get<UIAdopDog>()!;

    private static ScenePetHomeController? Home => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>();

    public void SetMainStateObj(bool show) => Show(m_CPMainStateObj, show);

    public void SetAdoptDogStateObj(bool show) => Show(m_AdoptDogObj, show);

    public void SetInstructObj(bool show) => Show(m_InstructObj, show);

    public void SetInteractiveMode(bool show) => Show(m_InteractiveModeObj, show);

    public void SetBathroomObj(bool show) => Show(m_BathroomObj, show);

    public void SetUIVoiceBanner(bool show) => m_UIVoiceBanner.Object.SmartSetActive(show);

    public void HideAllView()
    {
        SetUIVoiceBanner(false);
        foreach (var view in (SceneObject[])[m_CPMainStateObj, m_AdoptDogObj, m_InstructObj, m_InteractiveModeObj])
            view.SmartSetActive(false);
    }

    public void OnPetModeChange()
    {
        // Ignores the change when the current scene isn't the dog's home, and during adoption, so
        // that the adoption view isn't replaced.
        if (Home is not { IsAdopting: false } home) return;
        if (home.CurrentMode == PetModel.PmTraining) SetInstructObj(true);
        else if (home.CurrentMode == PetModel.PmInteractive) SetInteractiveMode(true);
        else SetMainStateObj(true);
    }

    public void PetDogTraingingSet(DefProto.PetHouse.Types.CommandType command) =>
        GameService.Instance.PetHomeChangeMode(PetModel.PmTraining, command);

    public void SetPetSubModelTypeState(SubModelType dogActivity)
    {
        if (dogActivity == SubModelType.SmtWalkies)
        {
            FollowDogToPark();
            return;
        }
        // The dog is no longer on a walk, so an invitation to follow it is out of date. The player
        // may have closed it already, hence the check.
        if (m_UIMsgSecondaryConfirm.IsAlive()) m_UIMsgSecondaryConfirm.Close();
        m_UIMsgSecondaryConfirm = null;
        if (dogActivity == SubModelType.SmtBathe) SetBathMode(true);
        else if (dogActivity == SubModelType.SmtNone && m_IsInBathe) SetBathMode(false);
    }

    public void OnAfterPetDogInit()
    {
        ResourceManager.Instance.LoadSceneObject(UIDef.UIPetTip)?.SetParent(m_PetTitleTrans);
        ResourceManager.Instance.LoadSceneObject(UIDef.UIPetFoodTip)?.SetParent(m_PetTitleTrans);
    }

    /// <summary>Takes the player to the park if the dog is still being walked there.</summary>
    public void ChangeSceneState()
    {
        // Checks again because the player can answer the notice long after it appeared, when the
        // walk is over. A missing house also ends here, since null differs from SmtWalkies.
        if (PetDataManager.Instance.PetHouseInfo?.SubModel != SubModelType.SmtWalkies) return;
        GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.PetModeChange, OnPetModeChange);
        events.AddListener<DefProto.PetHouse.Types.CommandType>(EventType.PetDogTraingingSet, PetDogTraingingSet);
        events.AddListener<SubModelType>(EventType.PetSubModelChange, SetPetSubModelTypeState);
        events.AddListener(EventType.AfterPetDogInit, OnAfterPetDogInit);
    }

    /// <summary>
    /// Catches up on an activity that began before this screen was listening, such as a bath.
    /// </summary>
    protected override void OnStart() => SetPetSubModelTypeState(PetDataManager.Instance.m_SubModelType);

    private void Show(SceneObject view, bool isVisible)
    {
        // Only showing affects the other views. Hiding a view puts nothing in its place.
        if (isVisible)
            foreach (var other in (SceneObject[])[m_CPMainStateObj, m_AdoptDogObj, m_InstructObj, m_InteractiveModeObj, m_BathroomObj])
                if (other != view) other.SmartSetActive(false);
        if (isVisible) SetUIVoiceBanner(true);
        view.SmartSetActive(isVisible);
    }

    private void FollowDogToPark()
    {
        var pets = PetDataManager.Instance;
        if (pets.PetHouseInfo is not { } house) return;
        // The player who started the walk goes to the park at once. The partner gets a notice with
        // the dog's name instead, and therefore needs a dog to exist.
        if (house.SubModelUid == DataManager.Instance.uid)
        {
            GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null);
            return;
        }
        if (!pets.HasPet) return;
        m_UIMsgSecondaryConfirm = UIManager.Instance.ShowSecondaryConfirm(
            "", $"{DataManager.Instance.CPName}将{pets.DogName}带出去散步了！", [new() { BtnTxtInfo = "是", OnBtnClickAction = ChangeSceneState }],
            UIMsgSecondaryConfirm.ShowBtnEnum.Blue, ChangeSceneState);
    }

    private void SetBathMode(bool isInBath)
    {
        m_IsInBathe = isInBath;
        if (isInBath) SetBathroomObj(true);
        else SetMainStateObj(true);
        PetHomeCameraController.Instance?.SetBathRoomView(isInBath);
        Home?.SetPetInBathRoom(isInBath);
        // False removes foam and sparkles immediately and stops the timer, so the message about a
        // clean dog can't appear after the bath has ended.
        if (!isInBath) Home?.petDog?.m_CPDogShampoo?.RemoveAllChildEffect(false);
    }
}
