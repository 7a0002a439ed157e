/*
 * Runs a countdown in a pop-up window and treats its end like a press of the cancel button. The
 * data passed to the static show method arrives in OnOpened, which notes the start time and hides
 * unwanted parts; OnFrame then derives the seconds left from that start time.
 */
namespace Client;

/// <summary>A window for waiting, with an optional countdown and cancel button.</summary>
public sealed class UICommonWaiting : UIPopWindow<UICommonWaiting.UICommonWaitingData>
{
    private const int FramesBetweenUpdates = 10;

    public SceneObject m_CancelObj;
    public Text m_TitleTxt;
    public Text m_TimeTxt;

    private UICommonWaitingData? m_UICommonWaitingData;
    private double m_RecordStartTime;
    private int m_RecordFramIndex;

    public static void ShowUICommonWaiting(UICommonWaitingData data) => UIManager.Instance.OpenPopWindow(UIDef.UICommonWait, null, data);

    protected override void OnOpened(UICommonWaitingData? arg)
    {
        m_UICommonWaitingData = arg;
        if (m_UICommonWaitingData is not { } data) return;
        m_RecordStartTime = World.Time.Now;
        m_CancelObj.IsActive = data.IsShowCancelBtn;
        m_TimeTxt.Object.IsActive = data.IsShowTime;
    }

    public void OnClickCancel()
    {
        if (m_IsClose) return;
        m_UICommonWaitingData?.CancelAction?.Invoke();
        Close();
    }

    protected override void OnFrame()
    {
        // The index grows by one per frame, so the texts change on the first frame and then on
        // every tenth.
        if (m_IsClose || m_UICommonWaitingData is not { } data || m_RecordFramIndex++ % FramesBetweenUpdates != 0) return;
        var left = (int)(data.CountDownTime - (World.Time.Now - m_RecordStartTime));
        // The dots follow the seconds left: 30 gives two, 29 three, 28 four and 27 one again.
        m_TitleTxt.Value = data.TitleInfo + new string('.', 4 - left % 4);
        if (!data.IsShowTime) return;
        // The cast drops fractions, so a countdown of 30 reaches 0 just after 29 seconds. Without
        // IsShowTime this point isn't reached, and the window has no time limit.
        if (left < 1) OnClickCancel();
        m_TimeTxt.Value = left.ToString();
    }

    public sealed class UICommonWaitingData
    {
        public string TitleInfo = "";
        public bool IsShowCancelBtn;
        public bool IsShowTime;
        public int CountDownTime;
        public Action? CancelAction;
    }
}
