namespace Client;

/// <summary>Somebody who is heard during the punishment. The host silences them with a click.</summary>
public sealed class PunishVoiceBannerItemController : SpeakingHead
{
    public Button headButton;

    public void SetOnline(bool isOnline)
    {
        headButton.IsInteractable = isOnline;
        headMicImage.Object.IsActive = isOnline && !IsSelf;
    }

    public void OnClickHeadButton()
    {
        if (DataManager.Instance.activityRole == ActivityRole.Host) GameService.Instance.BanVoice(Uid);
    }
}
