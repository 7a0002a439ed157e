namespace Client;

/// <summary>The exit button in the upper left corner of all mini-games except parkour.</summary>
public sealed class SubGameLeaveButton : UITopWindow
{
    public void OnClickLeave()
    {
        if (!SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame()?.TryAskBeforeLeaving() == true) return;
        var question = UIManager.Instance.ShowMsgBox("要离开这局游戏吗？", "离开|继续玩", button =>
        {
            if (button is 0) App.ForceQuitSubGame();
        });
        // Close the question about leaving when the round ends or the next one begins.
        var isOver = FormTeamDataManager.Instance.IsSettlement;
        AutoClose.When(question, () => FormTeamDataManager.Instance.IsSettlement != isOver);
    }
}
