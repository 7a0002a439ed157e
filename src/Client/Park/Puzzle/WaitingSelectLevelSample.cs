/*
 * Shows the waiting window with a close button but no close action.
 */
namespace Gallery;

public sealed class WaitingSelectLevelSample : Sample
{
    public void ShowWindow() => WaitingSelectLevel.ShowBox(
        "您当前的游戏进度为LV5，您的队友游戏进度为LV3,如果选择继续挑战将会从LV3开始游戏。", "", "等待对方进行选择", true, null);
}
