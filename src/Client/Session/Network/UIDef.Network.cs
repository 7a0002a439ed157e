/*
 * Holds the asset path of the prefab that UIPushMsgBox.ShowMessage opens.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIPushMsgBox = "Assets/GameRes/UI/Common/Prefabs/push_msg_box.prefab";
}
