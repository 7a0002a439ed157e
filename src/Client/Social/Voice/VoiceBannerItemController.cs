using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>Somebody in the voice room.</summary>
public sealed class VoiceBannerItemController : Component
{
    private const string HeadMicOn = "UI/Common/Textures/img_head_mic_on";
    private const string MicOff = "UI/Common/Textures/img_mic_off";
    private const uint Speech = 31;
    private const double WaveTime = 0.4;

    public Image head;
    public Image headMic;
    public Text nameText;
    public SceneObject wave;

    private long uid;
    private double lastSpeakTime;
    private bool audioAvailable;

    private bool IsSelf => uid == DataManager.Instance.uid;

    public void InitData(PlayerData player)
    {
        uid = player.uid;
        wave.IsActive = false;
        nameText.Value = player.nick_name;
        Util.ShowHeadPic(head, player.avatar);
        headMic.Object.IsActive = !IsSelf;
        audioAvailable = IsSelf;
        Util.LoadAndSetImageSprite(headMic, MicOff);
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

    public void OnClickHeadButton()
    {
        if (IsSelf || GameManager.Instance.selfPlayer?.CheckSelfCanInteractable() == false) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: uid);
    }

    protected override void OnFrame()
    {
        if (wave.IsActive && World.Time.RealNow - lastSpeakTime > WaveTime) Show(false);
    }

    protected override void OnDestroy()
    {
        if (!GameManager.CheckNull()) ShowHorn(false);
    }

    private void Show(bool speaks)
    {
        wave.IsActive = speaks;
        ShowHorn(speaks && VoiceRoomManager.Instance.MainRoomType == VoiceRoomType.GuestRoom);
    }

    private void ShowHorn(bool on)
    {
        if (GameManager.Instance.GetPlayer(uid)?.playerTip is { IsAlive: true } tip) tip.GuestVoiceAvailable(on);
    }
}
