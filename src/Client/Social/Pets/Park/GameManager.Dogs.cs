namespace Client;

/// <summary>Handles taps on dogs in the park.</summary>
public sealed partial class GameManager
{
    /// <summary>Shows the commands for the player's own dog, or information about another player's dog.</summary>
    [Tap(Global.TAG_PET)]
    private void OnClickDog(SceneObject dog)
    {
        if (dog.Get<OtherPetDog>() is { } otherDog) GameService.Instance.OnCSPetInfo(otherDog.playerId);
        EventDispatcher.Instance.DispatchEvent(EventType.ParkDogOrderPanelUpdate, dog.Get<SelfPetDog>() is not null);
    }

    /// <summary>Hides the commands for the player's dog when the player is busy.</summary>
    private static void HideDogCommands() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogOrderPanelUpdate, false);
}
