namespace Client;

/// <summary>Waits with a title and a text, until an event closes it.</summary>
public sealed class WaitingBoxCommon : UIPopWindow<WaitingBoxCommon.WaitingBoxCommonData>
{
    public Text m_TitileTxt;
    public Text m_InfoTxt;

    private Dots dots;
    private string m_Info = "";

    public static void ShowWaittingBox(string titile, string info, Action<UIPopWindow>? onLoaded = null) =>
        UIManager.Instance.OpenPopWindow(UIDef.UIWaitingBoxCommon, onLoaded, new WaitingBoxCommonData { Titile = titile, Info = info });

    protected override void OnOpened(WaitingBoxCommonData? arg)
    {
        var data = arg!;
        m_TitileTxt.Value = data.Titile;
        m_Info = data.Info;
        EventDispatcher.Instance.AddListener(EventType.UIWaitingBoxCommonClose, OnClickClose);
    }

    public void OnClickClose() => Close();

    protected override void OnFrame() => dots.Step(m_InfoTxt, m_Info);

    public sealed class WaitingBoxCommonData
    {
        public string Titile = "";
        public string Info = "";
    }
}
