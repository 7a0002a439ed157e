namespace Client;

/// <summary>A window that asks the player to wait. It closes when the event UIWaitingBoxCommonClose is dispatched.</summary>
public sealed class WaitingBoxCommon : UIPopWindow<WaitingBoxCommon.WaitingBoxCommonData>
{
    public Text m_TitileTxt;
    public Text m_InfoTxt;

    private AnimatedDots dots;
    private string m_Info = "";
    private Action? m_GiveUp;

    /// <param name="giveUp">Runs when the player closes the window instead of waiting any longer.</param>
    public static void ShowWaittingBox(string titile, string info, Action giveUp, Action<UIPopWindow>? onLoaded = null) =>
        UIManager.Instance.OpenPopWindow(
            UIDef.UIWaitingBoxCommon, onLoaded, new WaitingBoxCommonData { Titile = titile, Info = info, GiveUp = giveUp });

    protected override void OnOpened(WaitingBoxCommonData? arg)
    {
        var data = arg!;
        m_TitileTxt.Value = data.Titile;
        m_Info = data.Info;
        m_GiveUp = data.GiveUp;
        EventDispatcher.Instance.AddListener(EventType.UIWaitingBoxCommonClose, OnClickClose);
    }

    public void OnClickClose() => Close();

    public override void OnBtnClose()
    {
        base.OnBtnClose();
        m_GiveUp?.Invoke();
    }

    protected override void OnFrame() => dots.Step(m_InfoTxt, m_Info);

    public sealed class WaitingBoxCommonData
    {
        public string Titile = "";
        public string Info = "";
        public Action? GiveUp;
    }
}
