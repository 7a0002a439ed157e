namespace Client;

/// <summary>A button in a <see cref="UIMsgSecondaryConfirm"/> dialog.</summary>
public sealed class UIMsgSecondaryBtnItem : Component
{
    public Text m_BtnTxt;
    public SceneObject? m_ExpenditureObj;
    public Text? m_ExpenditureTxt;

    private SecondaryItemData? m_SecondaryItemData;
    private Action? afterClick;
    private Button? asker;

    public enum ShowExpenditureEnum
    {
        None,
        Gold,
        Flower,
    }

    /// <param name="close">Runs after the button's own action.</param>
    /// <param name="asker">The button with which the player opened the dialog. It stays disabled until the server has processed the
    /// player's answer.</param>
    public void SetItemData(SecondaryItemData data, Action close, Button? asker)
    {
        this.asker = asker;
        m_SecondaryItemData = data;
        afterClick = close;
        m_BtnTxt.Value = data.BtnTxtInfo;
        if (m_ExpenditureObj is { } cost) cost.IsActive = data.showEnum != ShowExpenditureEnum.None;
        if (m_ExpenditureTxt is { } amount) amount.Value = data.ExpenditureTxtInfo;
    }

    public void OnBtnClick()
    {
        World.Ui.Run(asker, () => m_SecondaryItemData?.OnBtnClickAction?.Invoke());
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
