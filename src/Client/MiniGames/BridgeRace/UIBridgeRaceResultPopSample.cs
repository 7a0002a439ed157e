/*
 * Shows the winning and losing result windows in the gallery with four invented teams, without a
 * running race. The rows are filled in the callback, once the window exists.
 */
using DefProto;
using Rank = DefProto.BridgeRace.Types.Rank;
using Record = DefProto.BridgeRace.Types.Player;

namespace Gallery;

public sealed class UIBridgeRaceResultPopSample : Sample
{
    private static readonly string[] Names = ["小满", "大熊", "阿柚", "星星糖", "南瓜", "一个名字特别特别长的人", "泡泡", "团子"];

    public void Won() => Show("UIBridgeRaceGameOver");

    public void Lost() => Show("UIBridgeRaceGameOver2");

    private static void Show(string windowName)
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow($"{SubGameBridgeRace.Folder}{windowName}", shown =>
        {
            var result = (UIBridgeRaceResultPop)shown;
            // Scores fall from 930 for first place to 420 for fourth. Team 3 gets players 4 and 5,
            // so four teams use all eight names.
            result.ShowTeams(
                [.. Enumerable.Range(1, 4).Select(place => new Rank { Rank_ = place, TeamId = place, Point = 1100 - place * 170 })],
                team =>
                    [.. Enumerable.Range(team * 2 - 2, 2).Select(number =>
                        new Record { Id = number, Nickname = Names[number], AvatarUrl = $"avatar:{300001 + number % 4}" })]);
        });
    }
}
