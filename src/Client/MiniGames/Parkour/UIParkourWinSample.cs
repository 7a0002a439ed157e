/*
 * Opens the victory window without callbacks, once with a short message and once with a two-line
 * message about reward points.
 */
namespace Gallery;

public sealed class UIParkourWinSample : Sample
{
    public void Won()
    {
        TableManager.Instance.LoadTables();
        UIParkourWin.ShowUIParkourWin("恭喜！", "您的队伍获得了胜利", "太好了！", null, null);
    }

    public void ShowVictoryWithPoints() => UIParkourWin.ShowUIParkourWin("恭喜！", "您的队伍获得了胜利!\n您和您的CP将获得10点活跃值奖励！", "太好了！", null, null);
}
