/*
 * Fills a button from a MatchGameBtnItemData object and runs its action on a click. SetData
 * replaces the text, the price and the action together, so a button can be reused for another
 * purpose.
 */
namespace Client;

/// <summary>A button in a <see cref="UIMatchGame"/> window. It can show a price.</summary>
public sealed class MatchGameBtnItem : Component
{
    public Text m_BtnTxt;
    public SceneObject m_ExpenditureObj;
    public Text m_ExpenditureTxt;

    private Action? m_OnClickAction;

    public enum ShowExpenditureEnum
    {
        None = 0,
        Gold = 1,
    }

    public void SetData(MatchGameBtnItemData data)
    {
        m_BtnTxt.Value = data.BtnInfo;
        // None hides the price, though its text is still set below.
        m_ExpenditureObj.IsActive = data.showEnum != ShowExpenditureEnum.None;
        m_ExpenditureTxt.Value = data.ExpenditureTxtInfo;
        m_OnClickAction = data.OnClickAction;
    }

    public void OnClick() => m_OnClickAction?.Invoke();

    public sealed class MatchGameBtnItemData
    {
        public string BtnInfo = "";
        public Action? OnClickAction;
        public ShowExpenditureEnum showEnum;
        public string ExpenditureTxtInfo = "";
    }
}
