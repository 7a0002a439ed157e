namespace Client;

/// <summary>One button of a <see cref="UIMsgSecondaryConfirm"/>.</summary>
public sealed class UIMsgSecondaryBtnItem : Component
{
    public Text m_BtnTxt;
    public SceneObject? m_ExpenditureObj;
    public Text? m_ExpenditureTxt;

    private SecondaryItemData? m_SecondaryItemData;
    private Action? afterClick;

    public enum ShowExpenditureEnum
    {
        None,
        Gold,
        Flower,
    }

    /// <param name="close">Runs after what the button itself does.</param>
    public void SetItemData(SecondaryItemData data, Action close)
    {
        m_SecondaryItemData = data;
        afterClick = close;
        m_BtnTxt.Value = data.BtnTxtInfo;
        if (m_ExpenditureObj is { } cost) cost.IsActive = data.showEnum != ShowExpenditureEnum.None;
        if (m_ExpenditureTxt is { } amount) amount.Value = data.ExpenditureTxtInfo;
    }

    public void OnBtnClick()
    {
        m_SecondaryItemData?.OnBtnClickAction?.Invoke();
        afterClick?.Invoke();
    }

    public sealed class SecondaryItemData
    {
        public Action? OnBtnClickAction;
        public string BtnTxtInfo = "";
        public ShowExpenditureEnum showEnum;
        public string ExpenditureTxtInfo = "";
    }
}
