/*
 * Leads new players through the welcome pages with a single button. Each click shows the next
 * page, and on the last page it closes the window and goes on to the update recommendation or the
 * camera hint.
 */
namespace Client;

/// <summary>The window that welcomes new players. It has several pages.</summary>
public sealed class NewUserNoticeController : UIPopWindow
{
    public SceneObject[] m_GuideObj = [];
    public Text? m_BtnTxt;

    private int m_Index;

    public override bool IsNotice => true;

    public override void OnOpened(object? arg) => SetGuideObjState(0);

    public void SetGuideObjState(int shownPageIndex)
    {
        for (var i = 0; i < m_GuideObj.Length; i++) m_GuideObj[i].IsActive = i == shownPageIndex;
        // The label depends on m_Index, so m_Index must be advanced before this call. With two
        // pages, index 0 gives "下一页" and index 1 gives "我知道了".
        SetBtnTxtInfo(m_Index < m_GuideObj.Length - 1 ? "下一页" : "我知道了");
    }

    public void SetBtnTxtInfo(string buttonText)
    {
        if (m_BtnTxt is { } text) text.Value = buttonText;
    }

    public void OnClickBtn()
    {
        if (m_Index < m_GuideObj.Length - 1)
        {
            // Ignore the second click of a double click, because it would turn another page.
            World.Ui.CausingButton?.IgnoreClicksWhile(() => false);
            SetGuideObjState(++m_Index);
            return;
        }
        Close();
        // The update view receives the camera hint as a callback instead of having it opened here
        // at the same time.
        if (DataManager.Instance.ShouldShowRecommendUpdateView) DataManager.Instance.TryShowRecommendUpdateView(ShowCameraHint);
        else ShowCameraHint();
    }

    private static void ShowCameraHint()
    {
        UIManager.Instance.OpenLevelWindow(UIDef.UIGuideRotate);
        UIParkNotice.ShowAfterOpeningPark();
    }
}
