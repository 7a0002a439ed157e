using DefProto;
using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>Watching the dog, playing with it, training it.</summary>
public sealed partial class ScenePetHomeController
{
    public void EnterObserveMode(bool force)
    {
        var isTrained = CurrentMode == PetModel.PmTraining;
        if (!Enter(PetModel.PmNormal, force)) return;
        if (isTrained) petDog?.ForceBreakCurrentAction();
        StopLiseningCmd();
        TakeUsualView();
        // The partner may end the play before the player has read how to look around.
        World.Current.FindFirst<UIGuideRotate>()?.Close();
        EventDispatcher.Instance.DispatchEvent(EventType.PetModeChange);
        if (Pets.IsUnlockCommand(CommandType.CtCall)
            && Pets.GetInputPetCommand(DataManager.Instance.uid, CommandType.CtCall) is { Length: > 0 } call)
            StartLiseningCmd(new Dictionary<string, CommandType> { [call] = CommandType.CtCall });
    }

    public void EnterInteractMode(PetDog? dog, bool force)
    {
        if (!Enter(PetModel.PmInteractive, force)) return;
        StopLiseningCmd();
        if (IsAdopting)
        {
            if (dog is not null) PetHomeCameraController.Instance?.EnterInteractMode(dog.Transform.Position);
        }
        else
        {
            TakeUsualView();
            if (needShowRotateGuide) UIManager.Instance.OpenLevelWindow(UIDef.UIGuideRotate);
            needShowRotateGuide = false;
        }
        EventDispatcher.Instance.DispatchEvent(EventType.PetModeChange);
        var phrases = Pets.GetUnlockInputPetCommands();
        if (phrases.Count == 0) return;
        foreach (var (phrase, command) in phrases)
            if (command == CommandType.CtCall) phrases.Remove(phrase);
        StartLiseningCmd(phrases);
    }

    public void EnterTrainingMode(PetDog? dog, bool force)
    {
        if (!Enter(PetModel.PmTraining, force)) return;
        StopLiseningCmd();
        TakeUsualView();
        if (Pets.CurrentCommandType != CommandType.CtCall && TableManager.Instance.GetPetActionsByID(PetDog.ReturnOriginID) is { } row)
            dog?.PlayAction(row, new SCPetHouseActionPush { Action = PetDog.ReturnOriginID });
        EventDispatcher.Instance.DispatchEvent(EventType.PetModeChange);
    }

    /// <summary>Looks at the dog from where its visitors now need to.</summary>
    internal void TakeUsualView()
    {
        if (Pets.m_SubModelType == SubModelType.SmtBathe || PetHomeCameraController.Instance is not { } camera) return;
        var isNear = CurrentMode == PetModel.PmTraining && Pets.CurrentCommandType != CommandType.CtCall
            || CurrentMode == PetModel.PmInteractive && Pets.m_SubModelType != SubModelType.SmtPlayBall;
        if (isNear) camera.EnterInteractMode();
        else camera.EnterObserveMode();
    }

    private bool Enter(PetModel mode, bool force)
    {
        if (CurrentMode == mode && !force) return false;
        (LastMode, CurrentMode) = (CurrentMode, mode);
        return true;
    }

    private void DealPetDogState()
    {
        if (Pets.PetHouseInfo is not { } house || petDog is not { } dog || house.Model == CurrentMode) return;
        if (house.Model == PetModel.PmInteractive) EnterInteractMode(dog, false);
        else if (house.Model == PetModel.PmTraining) EnterTrainingMode(dog, false);
        else EnterObserveMode(false);
    }
}
