/*
 * Tells a player that their teammate is still choosing, with dots that keep changing behind the
 * waiting text. ShowBox packs its parameters into WaitingSelectLevelData, OnOpened copies them to
 * the controls, and OnFrame animates the dots from the same data. Both ways of closing end in
 * OnClickClose.
 */
namespace Client;

/// <summary>The window that a player sees while their teammate chooses the level of a puzzle.</summary>
public sealed class WaitingSelectLevel : UIPopWindow<WaitingSelectLevel.WaitingSelectLevelData>
{
    public Text m_TitileTxt;
    public Text m_InfoTxt;
    public Text m_WaitTxt;
    public SceneObject m_CloseBtn;

    private WaitingSelectLevelData? m_WaitingSelectLevelData;
    private WaitingDots dots;

    public static void ShowBox(
        string titile, string info, string waitInfo, bool isShowCloseBtn, Action? closeAction, Action<UIPopWindow>? loaded = null) =>
        UIManager.Instance.OpenPopWindow(UIDef.UIWaitingSelectLevel, loaded, new WaitingSelectLevelData
        {
            TitleInfo = titile,
            Info = info,
            WaitInfo = waitInfo,
            IsShowCloseBtn = isShowCloseBtn,
            CloseAction = closeAction,
        });

    protected override void OnOpened(WaitingSelectLevelData? arg)
    {
        m_WaitingSelectLevelData = arg;
        // A new counter starts at the opening time, so the first dot appears more than a second
        // later, even if the window was used before.
        dots = new WaitingDots(World.Time.Now);
        if (m_WaitingSelectLevelData is not { } data) return;
        SetTitleInfo(data.TitleInfo);
        SetInfo(data.Info);
        SetWaitingInfo(data.WaitInfo);
        SetCloseBtnState(data.IsShowCloseBtn);
    }

    public void SetTitleInfo(string text) => m_TitileTxt.Value = text;

    public void SetInfo(string text) => m_InfoTxt.Value = text;

    public void SetWaitingInfo(string text) => m_WaitTxt.Value = text;

    public void SetCloseBtnState(bool show) => m_CloseBtn.IsActive = show;

    public void OnClickClose()
    {
        // Keeps a second click from running CloseAction again.
        if (m_IsClose) return;
        Close();
        m_WaitingSelectLevelData?.CloseAction?.Invoke();
    }

    public override void OnBtnClose() => OnClickClose();

    protected override void OnFrame()
    {
        // Step starts from the stored WaitInfo and not from the displayed text. Otherwise the dots
        // would pile up instead of going from one to three and back to one.
        if (m_WaitingSelectLevelData is { } data) dots.Step(m_WaitTxt, data.WaitInfo);
    }

    public sealed class WaitingSelectLevelData
    {
        public string TitleInfo = "";
        public string Info = "";
        public string WaitInfo = "";
        public bool IsShowCloseBtn;
        public Action? CloseAction;
    }
}
