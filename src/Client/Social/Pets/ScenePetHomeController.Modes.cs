/*
 * Switches between the modes of the dog's home, either on a direct call or through DealPetDogState
 * when the house data names another mode. Each Enter method first asks TrySetMode, then stops the
 * old speech commands, moves the camera and sends PetModeChange. The mode has to be set before the
 * camera moves, because UpdateCameraView reads CurrentMode. A refused change has no effect.
 */
using DefProto;
using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>What players can do in the dog's home: watch the dog, play with it, or train it.</summary>
public sealed partial class ScenePetHomeController
{
    public void EnterObserveMode(bool force)
    {
        // Read this before TrySetMode, which overwrites CurrentMode.
        var isTrained = CurrentMode == PetModel.PmTraining;
        if (!TrySetMode(PetModel.PmNormal, force)) return;
        if (isTrained) petDog?.ForceBreakCurrentAction();
        // StartLiseningCmd ignores new phrases while it is listening, so the old ones must be
        // stopped first.
        StopLiseningCmd();
        UpdateCameraView();
        // Close the guide that explains how to turn the camera, because the camera turns only in the close-up.
        World.Current.FindFirst<UIGuideRotate>()?.Close();
        EventDispatcher.Instance.DispatchEvent(EventType.PetModeChange);
        if (Pets.IsUnlockCommand(CommandType.CtCall)
            && Pets.GetInputPetCommand(DataManager.Instance.uid, CommandType.CtCall) is { Length: > 0 } call)
            StartLiseningCmd(new Dictionary<string, CommandType> { [call] = CommandType.CtCall });
    }

    public void EnterInteractMode(PetDog? dog, bool force)
    {
        if (!TrySetMode(PetModel.PmInteractive, force)) return;
        StopLiseningCmd();
        if (IsAdopting)
        {
            // During adoption there are several dogs, so the camera goes to the given one and not
            // to the middle of the room.
            if (dog is not null) PetHomeCameraController.Instance?.EnterInteractMode(dog.Transform.Position);
        }
        else
        {
            UpdateCameraView();
            if (needShowRotateGuide) UIManager.Instance.OpenLevelWindow(UIDef.UIGuideRotate);
            needShowRotateGuide = false;
        }
        EventDispatcher.Instance.DispatchEvent(EventType.PetModeChange);
        var phrases = Pets.GetUnlockInputPetCommands();
        if (phrases.Count == 0) return;
        // The call is a command for the distant view only. Dictionary allows Remove during foreach
        // in modern .NET, but not adding.
        foreach (var (phrase, command) in phrases)
            if (command == CommandType.CtCall) phrases.Remove(phrase);
        StartLiseningCmd(phrases);
    }

    public void EnterTrainingMode(PetDog? dog, bool force)
    {
        if (!TrySetMode(PetModel.PmTraining, force)) return;
        StopLiseningCmd();
        UpdateCameraView();
        // Sends the dog back to its starting place, except for the call. The push is built here
        // and goes straight to the dog, so ActionInfo keeps the last received action.
        if (Pets.CurrentCommandType != CommandType.CtCall && TableManager.Instance.GetPetActionsByID(PetDog.ReturnOriginID) is { } row)
            dog?.PlayAction(row, new SCPetHouseActionPush { Action = PetDog.ReturnOriginID });
        EventDispatcher.Instance.DispatchEvent(EventType.PetModeChange);
    }

    /// <summary>Moves the camera close to the dog, or farther away, depending on what the players are doing.</summary>
    internal void UpdateCameraView()
    {
        // The bathroom has its own camera pose, which a blend to the normal views would destroy.
        if (Pets.m_SubModelType == SubModelType.SmtBathe || PetHomeCameraController.Instance is not { } camera) return;
        var isNear = CurrentMode == PetModel.PmTraining && Pets.CurrentCommandType != CommandType.CtCall
            || CurrentMode == PetModel.PmInteractive && Pets.m_SubModelType != SubModelType.SmtPlayBall;
        if (isNear) camera.EnterInteractMode();
        else camera.EnterObserveMode();
    }

    private bool TrySetMode(PetModel mode, bool force)
    {
        // A forced change to the same mode runs all steps again, and LastMode then equals
        // CurrentMode.
        if (CurrentMode == mode && !force) return false;
        (LastMode, CurrentMode) = (CurrentMode, mode);
        return true;
    }

    private void DealPetDogState()
    {
        // Updates also arrive when the mode is unchanged, and this check keeps them from
        // restarting it.
        if (Pets.PetHouseInfo is not { } house || petDog is not { } dog || house.Model == CurrentMode) return;
        if (house.Model == PetModel.PmInteractive) EnterInteractMode(dog, false);
        else if (house.Model == PetModel.PmTraining) EnterTrainingMode(dog, false);
        else EnterObserveMode(false);
    }
}
