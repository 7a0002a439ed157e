using DefProto;

namespace GameServer;

/// <summary>Server requests for dogs in the park, and updates about the dog that the player owns with their partner.</summary>
public sealed partial class GameService
{
    /// <summary>Sends the position and action of the player's dog to the other players.</summary>
    public void CSPetUpdate(Vector3 position, float rotation, float speed, float verticalSpeed, int actionId, long targetId) =>
        Ask<SCPetUpdate>("room.pet.update", new CSPetUpdate
        {
            Transform = new PlayerTransform
            {
                Position = position,
                Rotation = rotation,
                Speed = speed,
                SpeedV = verticalSpeed,
            },
            ActionId = actionId,
            TargetId = targetId,
        }, null);

    /// <summary>Opens the window with information about a player's dog.</summary>
    public void OnCSPetInfo(long playerId, Action<SCPetInfo>? succ = null, Action<string, string>? error = null) =>
        Ask<SCPetInfo>("room.pet.info", new CSPetInfo { PlayerId = playerId }, info =>
        {
            succ?.Invoke(info);
            UIManager.Instance.OpenPopWindow(UIDef.UIParkDogInfo, args: info);
        }, error);

    [Push("room.pet_house.adopt_push")]
    private void OnPetHomeAdoptPush(SCPetHouseAdoptPush push) => PetDataManager.Instance.OnPetHomeAdoptPush(push);

    [Push("room.pet_house.info_push")]
    private void OnPetHomeInfoPush(SCPetHouseInfoPush push) => PetDataManager.Instance.OnPetHomeInfoPush(push);

    [Push("room.pet_house.bathe_push")]
    private void OnPetHouseBathePush(SCPetHouseBathePush push) => PetDataManager.Instance.OnPetHouseBathePush(push);

    [Push("room.pet_house.add_feel_push")]
    private void OnPetHouseAddFeelPush(SCPetHouseAddFeelPush push) => EventDispatcher.Instance.DispatchEvent(EventType.PetDogAddFeel, push);

    [Push("room.pet.update")]
    private void OnSCPetUpdate(SCPetUpdate push)
    {
        if (push.PlayerId != DataManager.Instance.uid) GameManager.Instance.GetPlayer(push.PlayerId)?.m_ParkPetDogBase?.UpdateData(push);
    }
}
