/*
 * Pages through tips by index: each button handler works out a page number, and Show stores it and
 * fills in the title and picture.
 */
namespace Client;

/// <summary>Tips for a mini-game, one on each page.</summary>
public sealed class UIFormTip : Component
{
    public string[] m_TipArray = [];
    public Sprite[] m_TipSpriteArray = [];
    public Text? m_TitleTxt;
    public Image? m_InfoImg;

    private int m_Index;

    public void OnClickSetTipState(bool isShow)
    {
        Object.IsActive = isShow;
        if (isShow) Show(0);
    }

    public void OnClickShow() => OnClickSetTipState(true);

    public void OnClickHide() => OnClickSetTipState(false);

    public void OnClickPre() => Show(Math.Max(m_Index - 1, 0));

    /// <summary>
    /// Stops at the last page: with three tips, index 2 stays 2. Without tips the index becomes -1,
    /// which Show turns into an empty title.
    /// </summary>
    public void OnClickNext() => Show(Math.Min(m_Index + 1, m_TipArray.Length - 1));

    protected override void OnStart()
    {
        Object.IsActive = false;
        Show(m_Index);
    }

    private void Show(int tipIndex)
    {
        m_Index = tipIndex;
        m_TitleTxt?.Value = m_TipArray.ElementAtOrDefault(tipIndex) ?? "";
        m_InfoImg?.Sprite = m_TipSpriteArray.ElementAtOrDefault(tipIndex);
    }
}
