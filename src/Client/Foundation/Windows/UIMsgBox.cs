namespace Client;

/// <summary>A message box with one to three buttons.</summary>
public sealed class UIMsgBox : UIPopWindow<UIMsgBox.UIMsgBoxArg>
{
    private const float ButtonDistance = 300;

    public Text? txtTitle;
    public Text txtContent;
    public Button[] buttons = [];

    private UIMsgBoxArg m_arg;
    private int m_BtnIndex;

    /// <summary>The button that opened the box. It stays disabled until the server has processed the player's answer.</summary>
    private Button? openingButton;

    /// <summary>Raised with the index of the button that the player has clicked.</summary>
    public event Action<object>? OnCloseEvent;

    /// <summary>Whether the box stays open when all other windows are removed.</summary>
    [NotASetting]
    public bool DontAutoDestroy { get; set; }

    public override bool IsNotice => true;

    protected override void OnOpened(UIMsgBoxArg? arg)
    {
        m_arg = arg!;
        openingButton = World.Ui.CausingButton;
        txtContent.HasTags = m_arg.hasTags;
        txtContent.Value = m_arg.content;
        UIUtils.ShowLine(txtTitle, m_arg.title);
        UIUtils.ShowButtons(buttons, m_arg.btnText, ButtonDistance);
    }

    public void OnBtnClick(int btnIndex)
    {
        if (m_IsClose) return;
        m_BtnIndex = btnIndex;
        if (!m_arg.autoClose)
        {
            OnCloseEvent?.Invoke(btnIndex);
            return;
        }
        Close();
    }

    public override void CloseWithoutAnswer()
    {
        OnCloseEvent = null;
        Close();
    }

    public override void OnHideBack()
    {
        var listeners = OnCloseEvent;
        OnCloseEvent = null;
        World.Ui.Run(openingButton, () => listeners?.Invoke(m_BtnIndex));
        Release();
    }

    public sealed class UIMsgBoxArg
    {
        public string? title;
        public string content = "";

        /// <summary>The buttons' labels, separated by "|".</summary>
        public string btnText = "";

        public bool autoClose = true;

        public bool hasTags;
    }
}
