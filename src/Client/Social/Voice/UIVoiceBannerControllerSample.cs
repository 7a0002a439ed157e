/*
 * Shows the couple banner with the local player alone or with one more player. The uids and
 * partner data are set before the prefab is loaded, so the banner can read them when it starts.
 */
using GameServer;

namespace Gallery;

public sealed class UIVoiceBannerControllerSample : Sample
{
    private const string Template = "UI/CPPet/Prefabs/couple_banner";

    public void ShowWithoutPartner() => Show(0);

    public void ShowWithPartner() => Show(1);

    private static void Show(int otherPlayerCount)
    {
        // The count includes the local player, so 0 gives 1 and 1 gives 2.
        Crowd.AddPlayers(otherPlayerCount + 1);
        DataManager.Instance.uid = 1;
        DataManager.Instance.SetCPInfo(new DefProto.SCCoupleLogin { CpUid = 2, CpAccount = "island" });
        GameManager.Instance.CreateSelfPlayer(new RoleData { uid = 1, nick_name = "星星", avatar = 300001 }, null);
        ResourceManager.Instance.LoadSceneObject(Template)!.SetParent(UIRoot.Instance.m_Level);
    }
}
