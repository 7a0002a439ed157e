/*
 * Opens the team window with made-up data, so that its layouts can be viewed without a real match.
 * Each public method picks a mode, phase and seat count, and Show does the rest: it loads the
 * tables, hands a fake server update to FormTeamDataManager and only then opens the window, so the
 * data is already there.
 */
using DefProto;
using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Gallery;

public sealed class UISubGameEliminateTeamSample : Sample
{
    public void ShowTwoSeats() => Show(ModeType.Mt1V1, Phase.Ready, 2);

    public void ShowFourSeats() => Show(ModeType.Mt2V2, Phase.Ready, 4);

    public void ShowSearchForOpponents() => Show(ModeType.Mt2V2FreeMatch, Phase.Matching, 2);

    public void ShowModeSelection()
    {
        var lobby = Show(ModeType.Mt1V1, Phase.Ready, 2);
        // The button is clicked after a delay instead of in the same call that opens the window.
        TimerScheduler.Instance.DelayCall(200, lobby.OnClickChangeMode);
    }

    private static UISubGameEliminateTeam Show(ModeType mode, Phase phase, int seatCount)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        FormTeamDataManager.Instance.SetSCHouseGameUpdate(new SCHouseGameUpdate
        {
            GameData = new HouseGame
            {
                Type = (int)HouseGame.Types.Type.MatchThree, Phase = phase, SlotNum = seatCount, ModeType = mode,
                MatchBeginTs = TimeUtil.GetServerTimeStampToMilliseconds() - 3000
            },
            Players =
            {
                new HouseGamePlayer
                {
                    // SlotId is left out and so stays 0, which keeps this player apart from the
                    // second one in slot 1.
                    User = new HouseGameUser { Nickname = "小满", PhotoUrl = "avatar:300001" }, IsMaster = true, IsReady = true
                },
                new HouseGamePlayer
                {
                    User = new HouseGameUser { Account = "2", Uid = 2, Nickname = "大熊", PhotoUrl = "avatar:300004" }, IsReady = true,
                    SlotId = 1
                },
            },
        });
        var view = ResourceManager.Instance.LoadSceneObject("Assets/GameRes/Team/Eliminate/Prefabs/ui_form_team.prefab")!;
        UIManager.Instance.OpenLevelWindow(view);
        return view.Get<UISubGameEliminateTeam>()!;
    }
}
