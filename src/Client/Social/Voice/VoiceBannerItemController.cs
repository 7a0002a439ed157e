using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>
/// The portrait of someone in the player's voice room. In a voice channel, speakers also get a horn next to their name in the scene.
/// </summary>
public sealed class VoiceBannerItemController : SpeakingHead
{
    public void OnClickHeadButton()
    {
        if (IsSelf || GameManager.Instance.selfPlayer?.CheckSelfCanInteractable() == false) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: Uid);
    }

    protected override void Show(bool speaks)
    {
        base.Show(speaks);
        ShowHorn(speaks && VoiceRoomManager.Instance.MainRoomType == VoiceRoomType.GuestRoom);
    }

    protected override void OnDestroy()
    {
        if (!GameManager.CheckNull()) ShowHorn(false);
    }

    private void ShowHorn(bool on)
    {
        if (GameManager.Instance.GetPlayer(Uid)?.playerTip is { IsAlive: true } tip) tip.GuestVoiceAvailable(on);
    }
}
