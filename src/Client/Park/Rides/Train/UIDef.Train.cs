/*
 * Adds the prefab paths of two train windows to the shared UIDef constants.
 */
namespace Client;

public static partial class UIDef
{
    public const string UITrainPhotoView = "Assets/GameRes/UI/Park/Prefabs/train_photo_view.prefab";
    public const string UITrainGift = "Assets/GameRes/UI/Park/Prefabs/send_carriage_gift.prefab";
}
