using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.pet_house.adopt_push")]
    private void OnPetHomeAdoptPush(SCPetHouseAdoptPush push) => PetDataManager.Instance.OnPetHomeAdoptPush(push);

    [Push("room.pet_house.info_push")]
    private void OnPetHomeInfoPush(SCPetHouseInfoPush push) => PetDataManager.Instance.OnPetHomeInfoPush(push);

    [Push("room.pet_house.bathe_push")]
    private void OnPetHouseBathePush(SCPetHouseBathePush push) => PetDataManager.Instance.OnPetHouseBathePush(push);

    [Push("room.pet_house.add_feel_push")]
    private void OnPetHouseAddFeelPush(SCPetHouseAddFeelPush push) => EventDispatcher.Instance.DispatchEvent(EventType.PetDogAddFeel, push);
}
