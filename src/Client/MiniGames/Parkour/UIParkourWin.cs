/*
 * Shows a title, a message and a button whose texts and callbacks come from the caller.
 * ShowUIParkourWin packs them into a data object, and OnOpened keeps it for the click handlers.
 * Confirming also counts as closing, so it runs both callbacks.
 */
namespace Client;

/// <summary>Tells the player that their team has won the parkour race.</summary>
public sealed class UIParkourWin : UIPopWindow<UIParkourWin.UIParkourWinData>
{
    public Text m_TitileTxt;
    public Text m_InfoTxt;
    public Text m_ButtonTxt;

    private UIParkourWinData data = new();

    public static void ShowUIParkourWin(string title, string message, string buttonText, Action? onConfirmed, Action? onClosed) =>
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourWin, args: new UIParkourWinData
        {
            Titile = title,
            Info = message,
            ButtonInfo = buttonText,
            EnsureAction = onConfirmed,
            CloseAction = onClosed,
        });

    protected override void OnOpened(UIParkourWinData? arg)
    {
        data = arg ?? new();
        (m_TitileTxt.Value, m_InfoTxt.Value, m_ButtonTxt.Value) = (data.Titile, data.Info, data.ButtonInfo);
        // Lets other code dismiss the window. This calls Close alone, so neither callback runs.
        EventDispatcher.Instance.AddListener(EventType.UIParkourWinClose, Close);
    }

    public void OnClickEnsure()
    {
        // Closes first, so the order is Close, CloseAction, EnsureAction. The confirm callback can
        // thus open another window after this one has been closed.
        OnClickClose();
        data.EnsureAction?.Invoke();
    }

    public void OnClickClose()
    {
        Close();
        data.CloseAction?.Invoke();
    }

    public override void OnBtnClose() => OnClickClose();

    public sealed class UIParkourWinData
    {
        public string Titile = "";
        public string Info = "";
        public string ButtonInfo = "";
        public Action? EnsureAction;
        public Action? CloseAction;
    }
}
