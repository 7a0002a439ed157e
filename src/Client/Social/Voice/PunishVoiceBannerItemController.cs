namespace Client;

/// <summary>A team member's portrait during the punishment after a contest. The contest host can click it to mute the player.</summary>
public sealed class PunishVoiceBannerItemController : SpeakingHead
{
    public Button headButton;

    public void SetPresent(bool isInScene)
    {
        headButton.IsInteractable = isInScene;
        headMicImage.Object.IsActive = isInScene && !IsSelf;
    }

    public void OnClickHeadButton()
    {
        if (DataManager.Instance.activityRole == ActivityRole.Host) GameService.Instance.BanVoice(Uid);
    }
}
