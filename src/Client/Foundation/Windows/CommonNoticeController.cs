/*
 * Fills in a notice when it opens and reports the clicked button by index. With autoClose, a click
 * stores the index and closes the window, and OnHideBack then raises the event. Without it, each
 * click raises the event at once and the window stays open.
 */
namespace Client;

/// <summary>A message with buttons that is shown as a pop-up window.</summary>
public sealed class CommonNoticeController : UIPopWindow<CommonNoticeController.CommonNoticeArg>
{
    private const float ButtonDistance = 150;

    public Text? txtTitle;
    public Text txtContent;
    public Button[] buttons = [];

    private CommonNoticeArg m_arg;
    /// <summary>
    /// Stays 0 until a click, so closing without one also reports 0.
    /// </summary>
    private int m_BtnIndex;

    public event Action<object>? OnCloseEvent;

    public override bool IsNotice => true;

    protected override void OnOpened(CommonNoticeArg? arg)
    {
        m_arg = arg!;
        txtContent.Value = m_arg.content;
        UIUtils.ShowLine(txtTitle, m_arg.title);
        UIUtils.ShowButtons(buttons, m_arg.btnText, ButtonDistance);
    }

    public void OnBtnClick(int btnIndex)
    {
        if (m_IsClose) return;
        m_BtnIndex = btnIndex;
        if (m_arg.autoClose) Close();
        else OnCloseEvent?.Invoke(btnIndex);
    }

    public override void OnHideBack()
    {
        if (m_IsClose)
        {
            OnCloseEvent?.Invoke(m_BtnIndex);
            // Dropping the listeners limits the closing report to one, even if this runs again.
            OnCloseEvent = null;
        }
        base.OnHideBack();
    }

    public sealed class CommonNoticeArg
    {
        public string? title;
        public string content = "";
        public string btnText = "";
        public bool autoClose = true;
    }
}
