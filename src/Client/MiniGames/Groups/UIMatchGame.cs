/*
 * Fills the window from its argument: the texts, a copied button for each way to play, and the
 * first picture. OnOpened stores the argument before it adds buttons or sets a picture, because
 * AddButton, SetImage and the click handlers read it from the field. Opening and both arrows go
 * through SetImage, which keeps index, picture and arrow colours in step. OnBtnClose and
 * OnClickClose share one path, so the caller's CloseAction runs either way.
 */
namespace Client;

/// <summary>A window that explains a game for teams of two in pictures, with a button for each way to play.</summary>
public sealed class UIMatchGame : UIPopWindow<UIMatchGame.MatchGameArg>
{
    private static readonly Color dimmed = Color.Parse("#BEBEBE", null);
    private static readonly Color dimmedBack = Color.Parse("#808080", null);
    private static readonly Color m_BgNormalColor = Color.Parse("#38B5DB", null);

    public Text m_TitleText;
    public Text m_InfoText;
    public Text m_LevelTxt;
    public Text m_BanTipText;
    public Image m_TitileImage;
    public SceneObject buttonTemplate;
    public Text m_LeftImage;
    public Image m_LeftBgImage;
    public Text m_RightImage;
    public Image m_RightBgImage;

    private MatchGameArg matchGameArg = new();
    /// <summary>
    /// Stays between 0 and the last index of ImageInfos, or at 0 when there are no pictures.
    /// </summary>
    private int imageIndex;

    protected override void OnOpened(MatchGameArg? arg)
    {
        // Hidden even when there is no argument; otherwise the bare template would show as a
        // button.
        buttonTemplate.IsActive = false;
        if (arg is not { } args) return;
        matchGameArg = args;
        m_InfoText.Value = args.Info;
        m_TitleText.Value = args.Title;
        m_BanTipText.Value = args.BanTipStr;
        m_BanTipText.Object.IsActive = args.BanGameBtn;
        UIUtils.ShowLine(m_LevelTxt, args.LevelInfo);
        if (!args.BanGameBtn)
            foreach (var button in args.MatchGameBtnItemDataList) AddButton(button);
        SetImage(0);
    }

    public void OnClickLeft()
    {
        if (imageIndex > 0) SetImage(imageIndex - 1);
    }

    public void OnClickRight()
    {
        if (imageIndex < matchGameArg.ImageInfos.Length - 1) SetImage(imageIndex + 1);
    }

    public void OnClickClose()
    {
        // The caller's action runs while the window is still open; Close follows it.
        matchGameArg.CloseAction?.Invoke();
        Close();
    }

    public override void OnBtnClose() => OnClickClose();

    private static void Show(Text arrow, Image background, bool hasMorePictures)
    {
        arrow.Color = hasMorePictures ? Color.White : dimmed;
        background.Color = hasMorePictures ? m_BgNormalColor : dimmedBack;
    }

    private void AddButton(MatchGameBtnItem.MatchGameBtnItemData data)
    {
        // Appended to the action, so handlers that the caller has already set run before the
        // window closes.
        if (matchGameArg.ClickBtnInvokeCloseCallback) data.OnClickAction += OnClickClose;
        var copy = buttonTemplate.CopyTo(buttonTemplate.Parent);
        copy.Get<MatchGameBtnItem>()!.SetData(data);
        copy.IsActive = true;
    }

    private void SetImage(int newImageIndex)
    {
        imageIndex = newImageIndex;
        // An empty array gives null here instead of an exception, and both arrows are then dimmed.
        // With two pictures, index 0 dims only the left arrow and index 1 only the right one.
        Util.LoadAndSetImageSprite(m_TitileImage, matchGameArg.ImageInfos.ElementAtOrDefault(newImageIndex));
        Show(m_LeftImage, m_LeftBgImage, newImageIndex > 0);
        Show(m_RightImage, m_RightBgImage, newImageIndex < matchGameArg.ImageInfos.Length - 1);
    }

    public sealed class MatchGameArg
    {
        public string Title = "";
        public string Info = "";
        public string[] ImageInfos = [];
        public List<MatchGameBtnItem.MatchGameBtnItemData> MatchGameBtnItemDataList = [];
        public Action? CloseAction;

        /// <summary>Whether a click on one of the buttons also closes the window.</summary>
        public bool ClickBtnInvokeCloseCallback = true;

        /// <summary>Whether the game can't be played now. If so, <see cref="BanTipStr"/> contains the reason.</summary>
        public bool BanGameBtn;
        public string BanTipStr = "";
        public string? LevelInfo;
    }
}
