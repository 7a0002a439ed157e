/*
 * Opens the match group panel with sample teams: once with two teams and the button that starts
 * the game, once with a single team that is searching. Player 5 is placed in team 1, and a second
 * team, if there is one, stays empty.
 */
namespace Gallery;

public sealed class UIMatchModelSample : Sample
{
    public void ShowToGroupOwner() => Show(UIMatchModel.ShowBtnEnum.StartGameBtn, 2);

    public void ShowSearchForOpponents()
    {
        Show(UIMatchModel.ShowBtnEnum.CancelMatchBtn, 1);
        // Sent after the window is opened, because the panel adds its listener for this event in
        // OnOpened. The start lies 75 seconds back, so the timer begins at about 01:15.
        EventDispatcher.Instance.DispatchEvent(
            EventType.MatchStateUpdate,
            new DefProto.SCMatchStatePush
            {
                State = DefProto.Match.Types.State.Matching, MatchingTimestamp = TimeUtil.GetServerTimeStampToMilliseconds() - 75_000
            });
    }

    private static void Show(UIMatchModel.ShowBtnEnum button, int teamCount)
    {
        TableManager.Instance.LoadTables();
        CommonTeamController.Instance.UpdateTeamInfo(
            new DefProto.SCGameTeamInfoPush
            {
                TeamId = 1, Mate = { new DefProto.GameTeam.Types.TeamMate { PlayerId = 5, NickName = "小满", Avatar = 300001 } }
            });
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourMatchModel, args: new UIMatchModel.UIMatchModelData
        {
            TitileInfo = "私人比赛",
            TroopNum = teamCount,
            ShowBtnEnum = button,
            troopDataList =
            [
                .. Enumerable.Range(1, teamCount).Select(number => new MatchGameTroopItem.MatchGameTroopItemData
                {
                    TitleInfo = $"队伍{number}", PlayerNum = 2, TeamID = number, PlayerList = number == 1 ? [5] : []
                })
            ],
        });
    }
}
