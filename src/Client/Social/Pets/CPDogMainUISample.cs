/*
 * Opens the dog screen once for each of its views. Open first stores the couple and the house
 * through Begin, then loads the screen, and only then chooses the view, because the chosen method
 * needs the loaded component.
 */
using DefProto;

namespace Gallery;

public sealed class CPDogMainUISample : DogSample
{
    public void ShowMainView() => Open(screen => screen.SetMainStateObj(true));

    public void ShowPlayView() =>
        Open(screen => screen.SetInteractiveMode(true), house => house.Model = PetHouse.Types.PetModel.PmInteractive);

    public void ShowAdoptionView() => Open(screen => screen.SetAdoptDogStateObj(true));

    public void ShowBathroom() => Open(screen => screen.SetBathroomObj(true));

    /// <summary>
    /// The 100 is the uid that Begin gives the player, so the player counts as the one who is
    /// training the dog.
    /// </summary>
    public void ShowTrainingView() =>
        Open(
            screen => screen.SetInstructObj(true),
            house =>
                (house.Model, house.ModelUid, house.CommandType) =
                    (PetHouse.Types.PetModel.PmTraining, 100, PetHouse.Types.CommandType.CtSitDown));

    private static void Open(Action<CPDogMainUI> choose, Action<SCPetHouseInfoPush>? change = null)
    {
        Begin(change);
        var screen = ResourceManager.Instance.LoadSceneObject(UIDef.UICPDogMain)!;
        UIManager.Instance.OpenLevelWindow(screen);
        choose(screen.Get<CPDogMainUI>()!);
    }
}
