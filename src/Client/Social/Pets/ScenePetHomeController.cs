namespace Client;

/// <summary>The dog's home.</summary>
[Controls(SceneType.PetHomeScene)]
public sealed partial class ScenePetHomeController() : SceneController(SceneType.PetHomeScene)
{
    public void ActivityNotice(DefProto.Activity activity) { }

    public void OnPetHomeActionPush(DefProto.SCPetHouseActionPush push) { }
}
