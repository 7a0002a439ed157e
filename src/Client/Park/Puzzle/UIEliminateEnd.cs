/*
 * Fills the window at the end of a level from a UIEliminateData and sends clicks back to the
 * actions in it. SceneEliminateController builds that object, so the rules about who decides stay
 * out of the window. WaitInfo picks the look: with a text the buttons are hidden and OnFrame
 * animates the dots, without one the buttons show.
 */
namespace Client;

/// <summary>The window at the end of a puzzle level. One of the two players decides how to continue, and the other one waits.</summary>
public abstract class UIEliminateEnd : UIPopWindow
{
    public Text m_TitileTxt;
    public Text m_InfoTxt;
    public Text m_LeftBtnTxt;
    public Text m_RightBtnTxt;
    public Text m_WaitText;
    public SceneObject m_CloseObj;
    public SceneObject m_BtnObj;

    private WaitingDots dots;

    [NotASetting]
    protected UIEliminateData? m_UIEliminateData { get; private set; }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        m_UIEliminateData = arg as UIEliminateData;
        // With any other argument the window keeps the content of its prefab, and its buttons do
        // nothing.
        if (m_UIEliminateData is not { } data) return;
        SetTitileTxt(data.Title);
        SetInfoTxt(data.Info);
        // The waiting player's data has no buttons, so their texts stay as they are and
        // SetWaitTextInfo hides them below.
        if (data.LeftBtnInfo is { } left) SetLeftBtnTxt(left.Info);
        if (data.RightBtnInfo is { } right) SetRightBtnTxt(right.Info);
        SetCloseObjState(data.IsShowCloseBtn);
        SetWaitTextInfo(data.WaitInfo);
    }

    public void SetTitileTxt(string text) => m_TitileTxt.Value = text;

    public void SetInfoTxt(string text) => m_InfoTxt.Value = text;

    public void SetLeftBtnTxt(string text) => m_LeftBtnTxt.Value = text;

    public void SetRightBtnTxt(string text) => m_RightBtnTxt.Value = text;

    public void SetCloseObjState(bool show) => m_CloseObj.IsActive = show;

    public void SetBtnState(bool show) => m_BtnObj.IsActive = show;

    /// <summary>Replaces the buttons with a text. An empty text brings the buttons back.</summary>
    public void SetWaitTextInfo(string? text)
    {
        var waits = !string.IsNullOrEmpty(text);
        m_WaitText.Object.IsActive = waits;
        m_WaitText.Value = text ?? "";
        SetBtnState(!waits);
    }

    /// <summary>
    /// Runs the action but leaves the window open, so closing it is up to the action or to the
    /// scene.
    /// </summary>
    public void LeftBtnOnClick() => m_UIEliminateData?.LeftBtnInfo?.OnClickAction?.Invoke();

    public void RightBtnOnClick() => m_UIEliminateData?.RightBtnInfo?.OnClickAction?.Invoke();

    public override void OnBtnClose() => CloseOnClick();

    public void CloseOnClick()
    {
        // Keeps CloseAction from running again if the player clicks once more on a closed window.
        if (m_IsClose) return;
        Close();
        m_UIEliminateData?.CloseAction?.Invoke();
    }

    protected override void OnFrame()
    {
        // Passes the plain WaitInfo each time and not the text on the screen, which already
        // contains dots.
        if (m_UIEliminateData is { WaitInfo: { Length: > 0 } waiting }) dots.Step(m_WaitText, waiting);
    }

    public sealed class BtnInfo
    {
        public string Info = "";
        public Action? OnClickAction;
    }

    public sealed class UIEliminateData
    {
        public string Title = "";
        public string Info = "";
        public string TipInfo = "";
        public BtnInfo? LeftBtnInfo;
        public BtnInfo? RightBtnInfo;
        /// <summary>
        /// Runs after the window has been closed by the player. It may be null.
        /// </summary>
        public Action? CloseAction;
        public bool IsShowCloseBtn;
        public string? WaitInfo;
    }
}
