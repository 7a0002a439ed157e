/*
 * Opens dialogs with one or two buttons through ShowDialog, which lists CreateButton's results in
 * the order of the visible buttons.
 */
namespace Gallery;

public sealed class UIMsgSecondaryConfirmSample : Sample
{
    public void ShowQuestion() =>
        ShowDialog("是否确定提前离开立体消消乐？", UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue, CreateButton("留下"), CreateButton("离开"));

    public void ShowPrices() => ShowDialog(
        "您想要乘坐摩天轮吗？", UIMsgSecondaryConfirm.ShowBtnEnum.GrayBlue, CreateButton("再想想"), CreateButton("乘坐", "X1314"), title: "摩天轮", time: 30);

    public void ShowLongText() => ShowDialog(
        string.Concat(Enumerable.Repeat("当前版本较低，部分新内容无法体验，建议您更新到最新版本。", 4)), UIMsgSecondaryConfirm.ShowBtnEnum.Blue,
        CreateButton("确认并且马上更新到最新版本"));

    /// <summary>
    /// Sets no click action, so the dialog moves each button to the end in turn, which keeps two
    /// buttons in order.
    /// </summary>
    private static UIMsgSecondaryBtnItem.SecondaryItemData CreateButton(string text, string? price = null) => new()
    {
        BtnTxtInfo = text,
        showEnum = price is null ? UIMsgSecondaryBtnItem.ShowExpenditureEnum.None : UIMsgSecondaryBtnItem.ShowExpenditureEnum.Gold,
        ExpenditureTxtInfo = price ?? "",
    };

    /// <summary>
    /// The enum must show as many buttons as are passed, because otherwise the dialog sets neither
    /// labels nor countdown. A time of 0 hides the countdown.
    /// </summary>
    private static void ShowDialog(
        string info, UIMsgSecondaryConfirm.ShowBtnEnum buttons, UIMsgSecondaryBtnItem.SecondaryItemData first,
        UIMsgSecondaryBtnItem.SecondaryItemData? second = null, string title = "", int time = 0) =>
        UIManager.Instance.ShowSecondaryConfirm(title, info, second is null ? [first] : [first, second], buttons, null, time, "{0} 秒后自动关闭");
}
