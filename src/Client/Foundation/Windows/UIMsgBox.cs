namespace Client;

/// <summary>A message with one to three buttons.</summary>
public sealed class UIMsgBox : UIPopWindow<UIMsgBox.UIMsgBoxArg>
{
    private const float ButtonDistance = 300;

    public Text? txtTitle;
    public Text txtContent;
    public Button[] buttons = [];

    private UIMsgBoxArg m_arg;
    private int m_BtnIndex;

    /// <summary>What the player has clicked on to be asked: it rests until all is done that their answer sets off.</summary>
    private Button? asker;

    /// <summary>Told the index of the button that closed the box.</summary>
    public event Action<object>? OnCloseEvent;

    /// <summary>Stays when all windows are cleared.</summary>
    [NotASetting]
    public bool DontAutoDestroy { get; set; }

    public override bool IsNotice => true;

    protected override void OnOpened(UIMsgBoxArg? arg)
    {
        m_arg = arg!;
        asker = World.Ui.Cause;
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

    public override void Withdraw()
    {
        OnCloseEvent = null;
        Close();
    }

    public override void OnHideBack()
    {
        var listeners = OnCloseEvent;
        OnCloseEvent = null;
        World.Ui.Run(asker, () => listeners?.Invoke(m_BtnIndex));
        Release();
    }

    public sealed class UIMsgBoxArg
    {
        public string? title;
        public string content = "";

        /// <summary>The buttons' texts with "|" between them.</summary>
        public string btnText = "";

        public bool autoClose = true;

        /// <summary>The content has colour tags.</summary>
        public bool hasTags;
    }
}
