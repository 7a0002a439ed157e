using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>
/// The portrait of someone in the player's voice room. In a voice channel, a loudspeaker icon also appears next to a speaker's name in the
/// scene.
/// </summary>
public sealed class VoiceBannerItemController : SpeakingHead
{
    public void OnClickHeadButton()
    {
        if (IsSelf || GameManager.Instance.selfPlayer?.CheckSelfCanInteractable() == false) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: Uid);
    }

    protected override void Show(bool isSpeaking)
    {
        base.Show(isSpeaking);
        SetLoudspeakerVisible(isSpeaking && VoiceRoomManager.Instance.MainRoomType == VoiceRoomType.GuestRoom);
    }

    protected override void OnDestroy()
    {
        if (!GameManager.CheckNull()) SetLoudspeakerVisible(false);
    }

    private void SetLoudspeakerVisible(bool isVisible)
    {
        if (GameManager.Instance.GetPlayer(Uid)?.playerTip is { IsAlive: true } tip) tip.GuestVoiceAvailable(isVisible);
    }
}
