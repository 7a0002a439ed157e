/*
 * Adds the guide's prefab paths to UIDef: the windows pass them to UIManager, while the stamp tip
 * is loaded straight through ResourceManager, so each path must match its asset.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIGuideRotate = "Assets/GameRes/UI/Common/Prefabs/ui_guide_rotate.prefab";
    public const string UIParkGuide = "Assets/GameRes/UI/Park/Prefabs/park_guide.prefab";
    public const string UIParkGuidePrizes = "Assets/GameRes/UI/Park/Prefabs/park_guide_prizes.prefab";
    public const string UIParkGuideResult = "Assets/GameRes/UI/Park/Prefabs/park_guide_result.prefab";
    public const string UIParkGuideConcludeTip = "Assets/GameRes/UI/Park/Prefabs/park_guide_conclude_tip.prefab";
}
