namespace Client;

/// <summary>Shows someone in a voice room: their portrait, whether their microphone is on, and a wave while they speak.</summary>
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

    /// <summary>The uid of the player who is shown, or -1 if there is none yet.</summary>
    protected long Uid { get; private set; } = -1;

    protected bool IsSelf => Uid == DataManager.Instance.uid;

    public void ShowPlayer(long uid, string name, int avatarId)
    {
        if (uid != Uid)
        {
            Uid = uid;
            wave.IsActive = false;
            headMicImage.Object.IsActive = !IsSelf;
            // Check the microphone now, because there is no event for players who turned it on earlier.
            ShowMicState(VoiceRoomManager.Instance.HasMicrophoneOn(uid));
        }
        textName.Value = name;
        Util.ShowHeadPic(headImage, avatarId);
    }

    /// <summary>Shows whether the player's microphone is on. The local player always sees a wave when they speak.</summary>
    public void ShowMicState(bool isOn)
    {
        audioAvailable = isOn || IsSelf;
        Util.LoadAndSetImageSprite(headMicImage, isOn ? HeadMicOn : MicOff);
    }

    public void ShowWaveIfSpeaking(uint volume)
    {
        if (volume < Speech || !audioAvailable) return;
        lastSpeakTime = World.Time.RealNow;
        Show(true);
    }

    protected override void OnFrame()
    {
        if (wave.IsActive && World.Time.RealNow - lastSpeakTime > WaveTime) Show(false);
    }

    protected virtual void Show(bool isSpeaking) => wave.IsActive = isSpeaking;
}
