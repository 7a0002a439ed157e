namespace Client;

/// <summary>Asks for confirmation before a player cancels a ceremony or a wish for both partners.</summary>
internal static class LeaveConfirmation
{
    /// <param name="window">The window in which the player is writing.</param>
    public static void AskToLeave(UIPopWindow window, string question, Action onLeave) => AutoClose.When(
        UIManager.Instance.ShowSecondaryConfirm(
            "", question, [new() { BtnTxtInfo = "离开", OnBtnClickAction = onLeave }, new() { BtnTxtInfo = "留下" }],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue),
        () => window is not { IsAlive: true, IsLeaving: false });
}
