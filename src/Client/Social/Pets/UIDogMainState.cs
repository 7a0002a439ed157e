/*
 * Shows the dog's needs and leads to the other activities from the home's normal mode.
 * PetDogInfoUpdate fills the bars, once when the view is enabled and again at each
 * PetDogInfoUpdate event. The click handlers open windows or send requests, while OnFrame handles
 * touches in the scene itself: the bowl adds food, and the dog asks the server for the interactive
 * mode.
 */
using DefProto;
using PetModel = DefProto.PetHouse.Types.PetModel;

namespace Client;

/// <summary>The main view in the dog's home. It shows what the dog needs, and has buttons for training, washing and walking it.</summary>
public sealed class UIDogMainState : Component
{
    private const double Clean = 100;

    /// <summary>The bars for food, cleanliness and mood, in this order.</summary>
    public CPDogInfo[] m_CPDogInfoArray = [];

    private static PetDataManager Pets => PetDataManager.Instance;

    /// <summary>
    /// Needs at least three bars in the array. Without dog data, the bars keep their last values.
    /// </summary>
    public void PetDogInfoUpdate()
    {
        if (Pets.PetDogData is not { } dog) return;
        m_CPDogInfoArray[0].SetProgress(dog.FoodValue);
        m_CPDogInfoArray[1].SetProgress(dog.CleanValue);
        m_CPDogInfoArray[2].SetProgress(dog.FeelValue);
    }

    public void OnClickTrain() => UIManager.Instance.OpenPopWindow(UIDef.UIDogTrain);

    public void OnClickCamera() => UIManager.Instance.OpenPopWindow(UIDef.PetPhotograph);

    public void OnClickInfo() => UIManager.Instance.OpenPopWindow(UIDef.UICPDogInfo);

    public void OnClickExit() => DogCare.AskToReturnToPark();

    public void OnClickShower()
    {
        // Only a value of exactly 100 counts as clean, so a dog at 99.5 can still be washed.
        if (Pets.PetDogData is { CleanValue: Clean })
        {
            Util.ShowFlyText($"{Pets.DogName}现在已经很干净了");
            return;
        }
        DogCare.ReportActivityForStatistics("bathe");
        GameService.Instance.CSPetHouseSubModel(PetHouse.Types.SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoEnter);
    }

    public void OnClickPlay() => DogCare.AskToWalkDog();

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, PetDogInfoUpdate);
        PetDogInfoUpdate();
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        // Reacts only in the frame in which the first touch begins, so holding a finger down
        // doesn't repeat the action.
        if (World.Input.Touches is not [{ Phase: TouchPhase.Began, BeganOverUi: false } touch, ..]) return;
        if (SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>() is not { CurrentMode: PetModel.PmNormal } home) return;
        if (!DogCare.Touch(touch.Position, out var hit, out _)) return;
        if (hit.Object.Name == "DogBowl") home.DogFoodBowl?.OnClickAddFood();
        else if (hit.Object.GetAbove<PetDog>() is not null)
            GameService.Instance.PetHomeChangeMode(PetModel.PmInteractive, PetHouse.Types.CommandType.CtIdle);
    }
}
