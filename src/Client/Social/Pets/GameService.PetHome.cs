using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.pet_house.action_push")]
    private void OnPetHomeActionPush(SCPetHouseActionPush push) =>
        SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.OnPetHomeActionPush(push);
}
