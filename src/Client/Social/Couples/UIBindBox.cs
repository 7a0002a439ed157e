/*
 * Shows the couple's lucky bag points as text and a bar, and plays a picture sequence on the bag
 * while the player has one to send. OnStart first draws the state held by BlindBoxDataManager, and
 * then listens for changes to that state and to the shared voice room. Both handlers refresh the
 * tip, because it depends on both. OnFrame only plays the pictures, driven by the flag that the
 * state handler sets.
 */
using DefProto;
using Color = Engine.Color;

namespace Client;

/// <summary>The lucky bag on the main screen, with the points that the couple has earned. It shakes when the player can send it.</summary>
public sealed class UIBindBox : Component
{
    private const string m_NotInSameVoice = "和CP在语音里说话就能增长进度！";
    private const string m_InSameVoice = "与cp共同游玩设施可以额外获取进度！";
    private const string NoPartner = "有了CP，就能一起攒福袋～";
    private const string m_CPNotSend = "您的CP尚未送出乐园CP福袋！";
    private const string Full = "福袋攒满啦，点开送给TA吧～";
    private const double PictureTime = 0.02;

    private static readonly Color Apart = new(0.5f, 0.5f, 0.5f);

    public Text m_ProgressTxt;
    public Slider m_ProgressSlider;
    public Image m_FillBackgroundImg;
    public Image m_FillAreaImg;
    public SceneObject m_MaxProgressEffect;
    public Image m_BoxImage;
    public Sprite[] m_BindBoxSpriteArray;
    public Text m_TipTxt;

    private bool m_IsCanReceiveAward;
    private int m_SpriteIndex;
    private double m_RecortStartAnimationTime;

    public void OnClickBindBox() => UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox);

    /// <summary>Shows a couple's points as text and as a bar. Points beyond the maximum are ignored.</summary>
    internal static void ShowProgress(SCBlindboxState state, Text text, Slider slider)
    {
        text.Value = $"{Math.Min(state.CurPoint, state.MaxPoint)}/{state.MaxPoint}";
        // At or above the maximum the bar is full, which also keeps a maximum of 0 out of the
        // division. The cast avoids integer division: 30 of 120 points give 0.25, not 0.
        slider.Value = state.CurPoint < state.MaxPoint ? (float)state.CurPoint / state.MaxPoint : 1;
    }

    protected override void OnStart()
    {
        var bags = BlindBoxDataManager.Instance;
        SetSCBlindboxState(bags.SCBlindboxState);
        SelfAndCPInSameVoiceRoomChange(bags.IsInSameVoiceRoom);
        EventDispatcher.Instance.AddListener<SCBlindboxState>(EventType.BlindBoxStateUpdate, SetSCBlindboxState);
        EventDispatcher.Instance.AddListener<bool>(EventType.SelfAndCPInSameVoiceRoomChange, SelfAndCPInSameVoiceRoomChange);
    }

    protected override void OnFrame()
    {
        // Let the shaking animation finish, so that the bag doesn't stop at an angle.
        if ((!m_IsCanReceiveAward && m_SpriteIndex == 0) || World.Time.RealNow - m_RecortStartAnimationTime <= PictureTime) return;
        m_RecortStartAnimationTime = World.Time.RealNow;
        m_BoxImage.Sprite = m_BindBoxSpriteArray[m_SpriteIndex];
        // With 5 pictures, the index runs from 0 to 4 and returns to 0, where OnFrame stops if
        // there is no longer a bag to send.
        m_SpriteIndex = (m_SpriteIndex + 1) % m_BindBoxSpriteArray.Length;
    }

    private void SetSCBlindboxState(SCBlindboxState? state)
    {
        if (state is null) return;
        ShowProgress(state, m_ProgressTxt, m_ProgressSlider);
        // This effect follows the points, while the shaking follows the number of bags, so one can
        // show without the other.
        m_MaxProgressEffect.IsActive = state.CurPoint >= state.MaxPoint;
        // The value is missing for players without a partner.
        m_IsCanReceiveAward = state.BoxAmount.GetValueOrDefault(DataManager.Instance.uid) >= 1;
        ShowTip();
    }

    private void SelfAndCPInSameVoiceRoomChange(bool isInSameRoom)
    {
        m_FillAreaImg.Color = m_FillBackgroundImg.Color = isInSameRoom ? Color.White : Apart;
        ShowTip();
    }

    private void ShowTip()
    {
        var bags = BlindBoxDataManager.Instance;
        // The first match wins, so a bag that is ready to send hides the hints about earning
        // points. The partner's unsent bag is mentioned only if the partner is in the same voice
        // room or scene.
        m_TipTxt.Value = !DataManager.Instance.HasCP ? NoPartner
            : m_IsCanReceiveAward ? Full
            : !bags.IsCpSendBlindBox() && (bags.IsInSameVoiceRoom || BlindBoxDataManager.IsCpInScene()) ? m_CPNotSend
            : bags.IsInSameVoiceRoom ? m_InSameVoice
            : m_NotInSameVoice;
    }
}
