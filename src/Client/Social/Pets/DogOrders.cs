using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;

namespace Client;

/// <summary>What the player has taught the dog, to be clicked where nobody speaks.</summary>
public sealed class DogOrders : Component
{
    /// <summary>One for each command, from the first on.</summary>
    public Button[] buttons = [];

    /// <summary>What is clicked is heard as if the player had said it.</summary>
    public void OnClickOrder(int command) => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.Hear(
        PetDataManager.Instance.GetInputPetCommand(DataManager.Instance.uid, (CommandType)command));

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, Show);
        EventDispatcher.Instance.AddListener(EventType.PetModeChange, Show);
        Show();
    }

    protected override void OnDisable() => EventDispatcher.Forget(this);

    private void Show()
    {
        var pets = PetDataManager.Instance;
        var isPlaying = pets.PetHouseInfo?.Model == PetModel.PmInteractive;
        for (var i = 0; i < buttons.Length; i++)
        {
            var command = (CommandType)(i + 1);
            var phrase = pets.GetInputPetCommand(DataManager.Instance.uid, command);
            // From afar the dog only hears that it is called.
            buttons[i].Object.IsActive = !string.IsNullOrEmpty(phrase)
                && pets.IsUnlockCommand(command)
                && isPlaying != (command == CommandType.CtCall);
            if (phrase is not null) UIUtils.SetButtonText(buttons[i], phrase);
        }
    }
}
