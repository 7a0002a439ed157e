namespace Client;

/// <summary>Somebody who is heard during the punishment. The host silences them with a click.</summary>
public sealed class PunishVoiceBannerItemController : Component
{
    private const string HeadMicOn = "UI/Common/Textures/img_head_mic_on";
    private const string MicOff = "UI/Common/Textures/img_mic_off";
    private const uint Speech = 31;
    private const double WaveTime = 0.4;

    public Image headImage;
    public Button headButton;
    public Image headMicImage;
    public Text textName;
    public SceneObject wave;

    private long uid;
    private bool audioAvailable;
    private double lastSpeakTime;

    private bool IsSelf => uid == DataManager.Instance.uid;

    public void InitData(long uid, string name, int avatar)
    {
        if (uid != this.uid)
        {
            this.uid = uid;
            wave.IsActive = false;
            ShowAvailable(VoiceRoomManager.Instance.IsAudible(uid));
        }
        textName.Value = name;
        Util.ShowHeadPic(headImage, avatar);
    }

    public void SetOnline(bool isOnline)
    {
        headButton.IsInteractable = isOnline;
        headMicImage.Object.IsActive = isOnline && !IsSelf;
    }

    public void SetAvailable(bool available)
    {
        if (!IsSelf) ShowAvailable(available);
    }

    public void Speak(uint volume)
    {
        if (volume < Speech || (!IsSelf && !audioAvailable)) return;
        lastSpeakTime = World.Time.RealNow;
        wave.IsActive = true;
    }

    public void OnClickHeadButton()
    {
        if (DataManager.Instance.activityRole == ActivityRole.Host) GameService.Instance.BanVoice(uid);
    }

    protected override void OnFrame()
    {
        if (wave.IsActive && World.Time.RealNow - lastSpeakTime > WaveTime) wave.IsActive = false;
    }

    private void ShowAvailable(bool available)
    {
        audioAvailable = available;
        Util.LoadAndSetImageSprite(headMicImage, available ? HeadMicOn : MicOff);
    }
}
