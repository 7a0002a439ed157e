/*
 * Shows a series of pictures with optional texts, and lets the player page through them. The
 * static methods pack the content into a data object and open the window, and OnOpened keeps that
 * object for the page handlers. m_Index is the current page: the click handlers check its limits,
 * Turn changes it, and ShowPage draws from it.
 */
namespace Client;

/// <summary>A window that explains the parkour race in pictures.</summary>
public sealed class UIParkourIntroduce : UIPopWindow<UIParkourIntroduce.UIParkourIntroduceData>
{
    private static readonly Color m_BgNormalColor = new(56 / 255f, 181 / 255f, 219 / 255f);
    private static readonly Color dimmed = new(0.5f, 0.5f, 0.5f);

    public Text m_TitleTxt;
    public Text m_InfoTxt;
    public Image m_IntroduceImage;
    public Image m_LeftBgImage;
    public Image m_RightBgImage;

    /// <summary>
    /// Starts as an empty object and is replaced by another if no data arrives, so the handlers
    /// need no null checks.
    /// </summary>
    private UIParkourIntroduceData m_UIParkourIntroduceData = new();
    private int m_Index;

    /// <summary>
    /// Passes one text for three pictures, so the same text stays visible on all three pages.
    /// </summary>
    public static void ShowParkourIntrocue(Action? closeAction) => ShowParkourIntrocue(
        "默契对决",
        ["比赛期间两名玩家需要协力通过各种机关，抢在另一队玩家前率先到达终点!"],
        [
            "UI/Parkour/BigTextures/img_explain_Parkour1", "UI/Parkour/BigTextures/img_explain_Parkour2",
            "UI/Parkour/BigTextures/img_explain_Parkour3"
        ],
        closeAction);

    public static void ShowParkourIntrocue(string title, string[] pageTexts, string[] picturePaths, Action? closeAction) =>
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourIntroduce, args: new UIParkourIntroduceData
        {
            TitileInfo = title,
            IntroduceInfo = pageTexts,
            ImagePath = picturePaths,
            CloseAction = closeAction,
        });

    protected override void OnOpened(UIParkourIntroduceData? arg)
    {
        m_UIParkourIntroduceData = arg ?? new();
        m_TitleTxt.Value = m_UIParkourIntroduceData.TitileInfo;
        // Close the rules when the race ends, because its result must be visible.
        EventDispatcher.Instance.AddListener<DefProto.SCParkourEndPush>(EventType.ParkourGameEnd, _ => Close());
        ShowPage();
    }

    public void OnClickPre()
    {
        if (m_Index > 0) Turn(-1);
    }

    public void OnClickNext()
    {
        // The number of pictures sets the number of pages, whatever the number of texts. With
        // three pictures, the last index is 2 and a click there does nothing; with none, the limit
        // is -1 and the page stays at 0.
        if (m_Index < m_UIParkourIntroduceData.ImagePath.Length - 1) Turn(1);
    }

    public void OnClickClose()
    {
        // CloseAction runs only when the player closes the window. The listener for the end of the
        // race calls Close directly and so skips it.
        Close();
        m_UIParkourIntroduceData.CloseAction?.Invoke();
    }

    /// <summary>
    /// Sends the base window's close request through the same path, so that CloseAction runs for it
    /// too.
    /// </summary>
    public override void OnBtnClose() => OnClickClose();

    private void Turn(int pageOffset)
    {
        m_Index += pageOffset;
        ShowPage();
        // A grey background marks a direction in which there are no more pages.
        m_LeftBgImage.Color = m_Index == 0 ? dimmed : m_BgNormalColor;
        m_RightBgImage.Color = m_Index == m_UIParkourIntroduceData.ImagePath.Length - 1 ? dimmed : m_BgNormalColor;
    }

    /// <summary>Shows the current picture and its text. If the picture has no text, the previous text stays.</summary>
    private void ShowPage()
    {
        var data = m_UIParkourIntroduceData;
        if (m_Index < data.ImagePath.Length) Util.LoadAndSetImageSprite(m_IntroduceImage, data.ImagePath[m_Index]);
        if (m_Index < data.IntroduceInfo.Length) m_InfoTxt.Value = data.IntroduceInfo[m_Index];
    }

    public sealed class UIParkourIntroduceData
    {
        public string TitileInfo = "";
        public string[] IntroduceInfo = [];
        public string[] ImagePath = [];
        public Action? CloseAction;
    }
}
