/*
 * Shows the match-three board in the gallery with invented data instead of a server. MakeInfo
 * builds a complete game state, and Show starts the game and dispatches that state as the event a
 * server push would raise. The samples for the result windows and for the introduction use the
 * same two methods, so a change to the data here affects them too.
 */
using DefProto;
using ModeType = DefProto.HouseGame.Types.ModeType;
using PlayerColor = DefProto.MatchThree.Types.PlayerColor;
using State = DefProto.MatchThree.Types.State;

namespace Gallery;

public sealed class UISubGameEliminateSample : Sample
{
    public void ShowTwoPlayers() => Show(MakeInfo(2));

    public void ShowFourPlayers()
    {
        // Uid 3 belongs to the fourth player, so the turn isn't with the first player as it is by
        // default.
        Show(MakeInfo(4, current: 3));
        // The hit is dispatched 200 ms later, so that the board has received its first state
        // before a combo and damage arrive.
        TimerScheduler.Instance.DelayCall(200, () =>
            EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeEliminatePush, new SCMatchThreeEliminatePush
            {
                Combo = 3,
                Damage = 27.4f,
                TargetTeam = new MatchThree.Types.Team { Color = PlayerColor.PcBlue, Hp = 31, MaxHp = 100 },
            }));
    }

    public void ShowLoading() => Show(MakeInfo(2, State.SInit));

    /// <summary>Starts a match-three game in the given state, as if the server had sent it.</summary>
    internal static void Show(SCMatchThreeInfoPush gameState)
    {
        TableManager.Instance.LoadTables();
        // The game must be started before the state is dispatched, because the windows read the
        // state through the current sub-game.
        SubGameManager.Instance.StartGame(SubGameType.Eliminate, []);
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeInfoPush, gameState);
    }

    /// <summary>
    /// Uids are the indexes from 0, so the default for current gives the turn to the first player.
    /// </summary>
    internal static SCMatchThreeInfoPush MakeInfo(int players, State state = State.SRunning, long current = 0)
    {
        string[] names = ["小满", "大熊", "一颗小星星", "阿月"];
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        // The ranking names four uids even for two players. ShowRanking skips uids that aren't in
        // Players, so two rows remain.
        var info = new SCMatchThreeInfoPush
        {
            State = state, CurrentPlayerUid = current, ModeType = players == 4 ? ModeType.Mt2V2 : ModeType.Mt1V1,
            WinTeamColor = PlayerColor.PcRed, PlayerScoreRank = { 0, 1, 2, 3 }
        };
        for (var i = 0; i < players; i++)
        {
            // Even indexes are red and odd ones blue, which gives equal teams for 2 or 4 players.
            // Scores fall by 70 per index (640, 570, 500, 430) and so agree with the ranking
            // above.
            info.Players.Add(i, new MatchThree.Types.Player
            {
                Uid = i,
                NickName = names[i],
                PhotoUrl = $"avatar:{300001 + i}",
                Color = i % 2 == 0 ? PlayerColor.PcRed : PlayerColor.PcBlue,
                Order = i + 1,
                LeftStep = 1,
                Score = 640 - 70 * i,
                StepCountDown = 25000,
                StepEndTime = now + 14000,
                Gift = new GiftGoods { Id = 100081, OriginalPrice = 99, Price = 79, Discount = 80, IsSpecial = true },
            });
        }
        info.Teams.Add(1, new MatchThree.Types.Team { Color = PlayerColor.PcRed, Hp = 82, MaxHp = 100 });
        info.Teams.Add(2, new MatchThree.Types.Team { Color = PlayerColor.PcBlue, Hp = 46.5f, MaxHp = 100 });
        return info;
    }
}
