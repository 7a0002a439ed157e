/*
 * Shows the window for a won level in two states: one offers two buttons, the other has a waiting
 * text and leaves the button data unset.
 */
namespace Gallery;

public sealed class UIEliminateWinSample : Sample
{
    public void ShowChoice() => Open(new()
    {
        Title = "挑战成功！",
        Info = "是否继续挑战难度LV4",
        LeftBtnInfo = new() { Info = "继续挑战" },
        RightBtnInfo = new() { Info = "暂时离开" },
    });

    public void ShowWaitingTeammate() => Open(new() { Title = "挑战成功！", Info = "是否继续挑战难度LV4", WaitInfo = "等待队友进行选择" });

    private static void Open(UIEliminateEnd.UIEliminateData data) => UIManager.Instance.OpenPopWindow(UIDef.EliminateWin, args: data);
}
