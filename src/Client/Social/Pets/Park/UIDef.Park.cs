/*
 * Names the prefabs for the dog's information window and its heart.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIParkDogInfo = "Assets/GameRes/UI/CPPet/Prefabs/ui_parkdogInfo.prefab";
    public const string UIParkPetTip = "Assets/GameRes/UI/CPPet/Prefabs/park_pet_tip.prefab";
}
