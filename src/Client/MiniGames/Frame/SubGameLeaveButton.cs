namespace Client;

/// <summary>The way out that every mini-game has, in the upper left corner.</summary>
public sealed class SubGameLeaveButton : UITopWindow
{
    public void OnClickLeave()
    {
        if (!SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame()?.AskToLeave() == true) return;
        var question = UIManager.Instance.ShowMsgBox("要离开这局游戏吗？", "离开|继续玩", button =>
        {
            if (button is 0) App.ForceQuitSubGame();
        });
        // The result is better to look at, and another round is another question.
        var isOver = FormTeamDataManager.Instance.IsSettlement;
        AutoClose.When(question, () => FormTeamDataManager.Instance.IsSettlement != isOver);
    }
}
