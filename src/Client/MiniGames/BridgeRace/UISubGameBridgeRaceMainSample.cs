/*
 * Opens the race screen with made-up data, once as it looks during the race and once during the
 * final countdown.
 */
using Rank = DefProto.BridgeRace.Types.Rank;
using Record = DefProto.BridgeRace.Types.Player;

namespace Gallery;

public sealed class UISubGameBridgeRaceMainSample : Sample
{
    /// <summary>
    /// Needs eight entries, because four teams of two use the indexes 0 to 7.
    /// </summary>
    private static readonly string[] Names = ["小满", "大熊", "阿柚", "星星糖", "南瓜", "一个名字特别特别长的人", "泡泡", "团子"];

    public void ShowRunningRace() => Show(screen =>
    {
        screen.nodeWinner.IsActive = false;
        screen.TextTime.Value = "收集砖块前往终点";
    });

    public void ShowEndingRace() => Show(screen =>
    {
        screen.nodeTime.IsActive = false;
        screen.TextWinner.Value = "一个名字特别特别长的人和小满率先到达终点\n比赛将在18秒后结束";
    });

    private static void Show(Action<UISubGameBridgeRaceMain> fill) =>
        UIManager.Instance.OpenLevelWindow(UIDef.SubGameBridgeRaceMainUI, window =>
        {
            var screen = (UISubGameBridgeRaceMain)window!;
            fill(screen);
            // Team 1 gets the players 0 and 1, team 4 the players 6 and 7. The points fall by 170
            // per place, from 930 to 420.
            screen.ShowTeams(
                [.. Enumerable.Range(1, 4).Select(place => new Rank { Rank_ = place, TeamId = place, Point = 1100 - place * 170 })],
                team => [.. Enumerable.Range(team * 2 - 2, 2).Select(number => new Record { Id = number, Nickname = Names[number] })]);
        });
}
