/*
 * Names the prefabs and effects of the pet features by asset path, so that callers such as
 * UIManager.OpenPopWindow needn't repeat the strings. A path has to change together with the
 * location of its asset, because the compiler can't check it.
 */
namespace Client;

public static partial class UIDef
{
    public const string UICPConfirmDog = "Assets/GameRes/UI/CPPet/Prefabs/ui_confirmdog.prefab";
    public const string UICPDogInfo = "Assets/GameRes/UI/CPPet/Prefabs/ui_dogInfo.prefab";
    public const string UIDogTrain = "Assets/GameRes/UI/CPPet/Prefabs/ui_dogTrain.prefab";
    public const string PetHomeWelcome = "Assets/GameRes/UI/CPPet/Prefabs/ui_pethome_welcome.prefab";
    /// <summary>
    /// UIDogInfoIntroduce reads its page set from the args passed along with this path, and shows
    /// the whole guide without them.
    /// </summary>
    public const string PetInfoIntroduce = "Assets/GameRes/UI/CPPet/Prefabs/ui_dogInfoIntroduce.prefab";
    public const string PetPhotograph = "Assets/GameRes/UI/CPPet/Prefabs/ui_dogPhotograph.prefab";
    public const string PetPlayBallOp = "Assets/GameRes/UI/CPPet/Prefabs/ui_playball.prefab";
    public const string UICPDogMain = "Assets/GameRes/UI/CPPet/Prefabs/cp_dog_main_ui.prefab";
    public const string UIPetTip = "Assets/GameRes/UI/CPPet/Prefabs/pet_tip.prefab";
    public const string UIPetFoodTip = "Assets/GameRes/UI/CPPet/Prefabs/pet_food_tip.prefab";
    /// <summary>
    /// The effects below are scene assets and lie outside the UI folder.
    /// </summary>
    public const string EffectMagicdustPet = "Assets/Art_Demo/Environment/PetHome/Effects/MagicdustPet.prefab";
    public const string EffectShampoo = "Assets/Art_Demo/Environment/PetHome/Effects/Shampoo.prefab";
    public const string EffectPetMood = "Assets/Art_Demo/Environment/PetHome/Effects/MoodEffect.prefab";
}
