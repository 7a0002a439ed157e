/*
 * Holds the asset path of the voice banner's prefab as a constant.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIVoiceBanner = "Assets/GameRes/UI/Common/Prefabs/voice_banner.prefab";
}
