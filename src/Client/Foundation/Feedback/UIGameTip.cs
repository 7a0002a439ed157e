/*
 * The caller passes a title and a list of tip IDs, one for each page. OnOpened stores the list and
 * draws the current page through UpdateData. The buttons go through Turn, which changes the page
 * and draws it again. Without data, the list stays empty and the buttons can't turn pages.
 */
namespace Client;

/// <summary>A window that explains a mini-game with pictures, page by page.</summary>
public sealed class UIGameTip : UIPopWindow<UIGameTip.UIGameTipData>
{
    private static readonly Color Gray = new(0.5f, 0.5f, 0.5f);
    private static readonly Color m_BgNormalColor = new(0.21960784f, 0.70980394f, 0.85882354f);

    public Image? m_IntroduceImage;
    public Text? m_TitleTxt;
    public Text? m_InfoTxt;
    public Image? m_LeftBgImage;
    public Image? m_RightBgImage;

    private List<int> m_GameTipDataList = [];
    /// <summary>
    /// Position in the list of IDs, starting at 0, and not a tip ID itself.
    /// </summary>
    private int m_Index;

    public static void ShowUIGameTip(UIGameTipData data) =>
        UIManager.Instance.OpenPopWindow(UIDef.FindSometingGameTip, null, data);

    protected override void OnOpened(UIGameTipData? arg)
    {
        if (arg is not { } data) return;
        if (m_TitleTxt is { } title) title.Value = data.Titile;
        m_GameTipDataList = data.InfoList;
        UpdateData();
    }

    public void UpdateData()
    {
        // If the page has no tip in the table, the previous picture and text stay, but the arrows
        // are still updated.
        if (m_Index < m_GameTipDataList.Count && TableManager.Instance.GetGameTipByID(m_GameTipDataList[m_Index]) is { } tip)
        {
            if (m_IntroduceImage is { } image) Util.LoadAndSetImageSprite(image, tip.ImagePath ?? "");
            if (m_InfoTxt is { } info) info.Value = tip.Des ?? "";
        }
        // With three pages, the left arrow is gray at index 0 and the right one at index 2. With a
        // single page, both are gray.
        if (m_LeftBgImage is { } left) left.Color = m_Index == 0 ? Gray : m_BgNormalColor;
        if (m_RightBgImage is { } right) right.Color = m_Index < m_GameTipDataList.Count - 1 ? m_BgNormalColor : Gray;
    }

    public void OnClickPre() => Turn(-1);

    public void OnClickNext() => Turn(1);

    public void OnClickClose() => Close();

    private void Turn(int pageOffset)
    {
        if (m_Index + pageOffset < 0 || m_Index + pageOffset >= m_GameTipDataList.Count) return;
        m_Index += pageOffset;
        UpdateData();
    }

    public sealed class UIGameTipData
    {
        public string Titile = "";
        public List<int> InfoList = [];
    }
}
