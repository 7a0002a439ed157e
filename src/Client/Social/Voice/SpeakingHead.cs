namespace Client;

/// <summary>Somebody in a voice room: their head, whether they can be heard, and a wave while they speak.</summary>
public abstract class SpeakingHead : Component
{
    private const string HeadMicOn = "UI/Common/Textures/img_head_mic_on";
    private const string MicOff = "UI/Common/Textures/img_mic_off";
    private const uint Speech = 31;
    private const double WaveTime = 0.4;

    public Image headImage;
    public Image headMicImage;
    public Text textName;
    public SceneObject wave;

    private double lastSpeakTime;
    private bool audioAvailable;

    /// <summary>-1 until somebody is shown.</summary>
    protected long Uid { get; private set; } = -1;

    protected bool IsSelf => Uid == DataManager.Instance.uid;

    public void InitData(long uid, string name, int avatar)
    {
        if (uid != Uid)
        {
            Uid = uid;
            wave.IsActive = false;
            headMicImage.Object.IsActive = !IsSelf;
            // Who spoke before they were shown here does not announce it again.
            SetAvailable(VoiceRoomManager.Instance.IsAudible(uid));
        }
        textName.Value = name;
        Util.ShowHeadPic(headImage, avatar);
    }

    /// <summary>Players always see themselves speak.</summary>
    public void SetAvailable(bool available)
    {
        audioAvailable = available || IsSelf;
        Util.LoadAndSetImageSprite(headMicImage, available ? HeadMicOn : MicOff);
    }

    public void Speak(uint volume)
    {
        if (volume < Speech || !audioAvailable) return;
        lastSpeakTime = World.Time.RealNow;
        Show(true);
    }

    protected override void OnFrame()
    {
        if (wave.IsActive && World.Time.RealNow - lastSpeakTime > WaveTime) Show(false);
    }

    protected virtual void Show(bool speaks) => wave.IsActive = speaks;
}
