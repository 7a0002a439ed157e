namespace Client;

/// <summary>What two write together ends for both of them: whoever leaves it is asked first.</summary>
internal static class Together
{
    /// <param name="window">Where the player writes.</param>
    public static void AskToLeave(UIPopWindow window, string question, Action leave) => AutoClose.When(
        UIManager.Instance.ShowSecondaryConfirm(
            "", question, [new() { BtnTxtInfo = "离开", OnBtnClickAction = leave }, new() { BtnTxtInfo = "留下" }],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue),
        () => window is not { IsAlive: true, IsLeaving: false });
}
