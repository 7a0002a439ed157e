/*
 * Shows the billiards lobby in several modes with invented players, without a server. FillLobby
 * builds one lobby update from the mode, the number of seats and the phase, and stores it in the
 * FormTeamDataManager. Only then does Show load the lobby's prefab and open it, so that the data
 * is there from the start.
 */
using DefProto;
using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Gallery;

public sealed class UIBilliardFormTeamSample : Sample
{
    public void ShowTwoPlayers() => Show(ModeType.Mt1V1, 2);

    public void ShowFourPlayers() => Show(ModeType.Mt2V2, 4);

    /// <summary>
    /// Two seats in this mode stand for one waiting team, so the lobby shows a single cue in the
    /// middle.
    /// </summary>
    public void ShowSearchForOpponents() => Show(ModeType.Mt2V2FreeMatch, 2, Phase.Matching);

    /// <summary>
    /// Uses the same lobby data, but places the versus screen on the level layer instead of opening
    /// the lobby.
    /// </summary>
    public void ShowVersusScreen()
    {
        FillLobby(ModeType.Mt1V1, 2, Phase.Gaming);
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/Team/Billiard/Prefabs/BilliardVS.prefab") is { } splash)
            splash.SetParent(UIRoot.Instance.m_Level);
    }

    private static void Show(ModeType mode, int seats, Phase phase = Phase.Ready)
    {
        FillLobby(mode, seats, phase);
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/Team/Billiard/Prefabs/ui_form_team.prefab") is { } view)
            UIManager.Instance.OpenLevelWindow(view);
    }

    private static void FillLobby(ModeType mode, int seatCount, Phase phase)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        HostAppInfo.Instance.GameId = (long)SubGameType.Billiard;
        // CueIds is keyed by Uid and TeamCueIds by team. Since the players below get twice their
        // seat as Uid, keys 0 and 2 belong to seats 0 and 1. Both 1V1 and 2V2 therefore show
        // 400004 on the left and 400009 on the right.
        var update = new SCHouseGameUpdate
        {
            GameData = new HouseGame
            {
                Type = (int)HouseGame.Types.Type.Billiards,
                Phase = phase,
                SlotNum = seatCount,
                BilliardSlotNum = seatCount,
                ModeType = mode,
                BilliardsParam = new HouseGame.Types.BilliardsParam
                {
                    CueIds = { [0] = 400004, [2] = 400009 }, TeamCueIds = { [0] = 400004, [1] = 400009 }
                },
            },
        };
        for (var seat = 0; seat < seatCount; seat++)
        {
            // There are four names, so seatCount must not exceed 4.
            var name = new[] { "小满", "大熊", "豆花", "云朵" }[seat];
            // Seat 0 is the master and uses the account of the host app, while the others use
            // their names as accounts. Pictures run from 300001 for seat 0 to 300004 for seat 3.
            update.Players.Add(new HouseGamePlayer
            {
                User = new HouseGameUser
                {
                    Uid = seat * 2, Account = seat == 0 ? HostAppInfo.Instance.account : name, Nickname = name,
                    PhotoUrl = $"avatar:{300001 + seat}"
                },
                IsMaster = seat == 0,
                IsReady = true,
                SlotId = seat,
            });
        }
        FormTeamDataManager.Instance.SetSCHouseGameUpdate(update);
    }
}
