namespace Client;

/// <summary>Somebody in a voice room: their head, whether they can be heard, and a wave while they speak.</summary>
public abstract class SpeakingHead : Component
{
    private const string HeadMicOn = "UI/Common/Textures/img_head_mic_on";
    private const string MicOff = "UI/Common/Textures/img_mic_off";
    private const uint Speech = 31;
    private const double WaveTime = 0.4;

    public Image head;
    public Image headMic;
    public Text nameText;
    public SceneObject wave;

    private double lastSpeakTime;
    private bool audioAvailable;

    protected long Uid { get; private set; }

    protected bool IsSelf => Uid == DataManager.Instance.uid;

    public void InitData(PlayerData player)
    {
        Uid = player.uid;
        wave.IsActive = false;
        nameText.Value = player.nick_name;
        Util.ShowHeadPic(head, player.avatar);
        headMic.Object.IsActive = !IsSelf;
        // Who spoke before they were shown here does not announce it again.
        SetAvailable(IsSelf || VoiceRoomManager.Instance.IsAudible(Uid));
    }

    public void ChangeRoleData(RoleData role)
    {
        nameText.Value = role.nick_name;
        Util.ShowHeadPic(head, role.avatar);
    }

    public void SetAvailable(bool available)
    {
        audioAvailable = available;
        Util.LoadAndSetImageSprite(headMic, available ? HeadMicOn : MicOff);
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
