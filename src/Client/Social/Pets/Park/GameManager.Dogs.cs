namespace Client;

/// <summary>Taps on dogs.</summary>
public sealed partial class GameManager
{
    /// <summary>Opens the commands for the own dog, and the card of another's.</summary>
    [Tap(Global.TAG_PET)]
    private void OnClickDog(SceneObject thing)
    {
        if (thing.Get<OtherPetDog>() is { } other) GameService.Instance.OnCSPetInfo(other.playerId);
        EventDispatcher.Instance.DispatchEvent(EventType.ParkDogOrderPanelUpdate, thing.Get<SelfPetDog>() is not null);
    }

    /// <summary>The dog stays behind while its owner rides.</summary>
    private static void PutDogCommandsAway() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogOrderPanelUpdate, false);
}
