namespace Client;

/// <summary>A button in a <see cref="UIMsgSecondaryConfirm"/> dialog.</summary>
public sealed class UIMsgSecondaryBtnItem : Component
{
    public Text m_BtnTxt;
    public SceneObject? m_ExpenditureObj;
    public Text? m_ExpenditureTxt;

    private SecondaryItemData? m_SecondaryItemData;
    private Action? afterClick;
    private Button? openingButton;

    public enum ShowExpenditureEnum
    {
        None,
        Gold,
        Flower,
    }

    /// <param name="close">Runs after the button's own action.</param>
    /// <param name="openingButton">The button that opened the dialog. It stays disabled until the server has processed the player's
    /// answer.</param>
    public void SetItemData(SecondaryItemData data, Action close, Button? openingButton)
    {
        this.openingButton = openingButton;
        m_SecondaryItemData = data;
        afterClick = close;
        m_BtnTxt.Value = data.BtnTxtInfo;
        if (m_ExpenditureObj is { } cost) cost.IsActive = data.showEnum != ShowExpenditureEnum.None;
        if (m_ExpenditureTxt is { } amount) amount.Value = data.ExpenditureTxtInfo;
    }

    public void OnBtnClick()
    {
        World.Ui.Run(openingButton, () => m_SecondaryItemData?.OnBtnClickAction?.Invoke());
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
