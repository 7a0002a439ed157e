namespace Client;

/// <summary>
/// A player whom everyone hears while the losers of a contest are punished. The contest host can click them to mute them.
/// </summary>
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
