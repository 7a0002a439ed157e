using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;

namespace Client;

/// <summary>Buttons for the commands that the player has taught the dog, for players who can't speak to it.</summary>
public sealed class DogOrders : Component
{
    /// <summary>The buttons for command 1, command 2 and so on.</summary>
    public Button[] buttons = [];

    /// <summary>Gives the dog a command, as if the player had spoken the phrase.</summary>
    public void OnClickOrder(int command) => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.ObeyPhrase(
        PetDataManager.Instance.GetInputPetCommand(DataManager.Instance.uid, (CommandType)command));

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, Show);
        EventDispatcher.Instance.AddListener(EventType.PetModeChange, Show);
        Show();
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    private void Show()
    {
        var pets = PetDataManager.Instance;
        var isPlaying = pets.PetHouseInfo?.Model == PetModel.PmInteractive;
        for (var i = 0; i < buttons.Length; i++)
        {
            var command = (CommandType)(i + 1);
            var phrase = pets.GetInputPetCommand(DataManager.Instance.uid, command);
            // Before playtime, show only the command that calls the dog. During playtime, show only the others.
            buttons[i].Object.IsActive = !string.IsNullOrEmpty(phrase)
                && pets.IsUnlockCommand(command)
                && isPlaying != (command == CommandType.CtCall);
            if (phrase is not null) UIUtils.SetButtonText(buttons[i], phrase);
        }
    }
}
