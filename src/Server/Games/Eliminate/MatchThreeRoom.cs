/*
 * Sets up match-three rounds and reacts when players join or leave. BeginRound replaces the board
 * and the info message, adds teams and players, pushes the result, and has BeginGame start the
 * first turn after SetupTime. The info message is also the server's own round state: its State
 * decides what joining players receive and how a departure is handled. OnLeft then ends the round,
 * waits for the current move or passes the turn on.
 */
using DefProto;
using Google.Protobuf;
using Tables;
using ModeType = DefProto.HouseGame.Types.ModeType;
using PlayerColor = DefProto.MatchThree.Types.PlayerColor;
using State = DefProto.MatchThree.Types.State;
using Team = DefProto.MatchThree.Types.Team;

namespace Server;

/// <summary>A match-three game between two teams. Clients show the moves, and the server calculates the damage.</summary>
public sealed partial class MatchThreeRoom : RematchRoom
{
    private const int MovesPerTurn = 2;

    private static readonly TimeSpan SetupTime = TimeSpan.FromSeconds(1.5);

    private SCMatchThreeInfoPush info = new();
    private MatchThreeBoard board = new();
    private List<long> turnOrder = [];
    private bool redBegins;

    private TableMatchThree_Config Rules =>
        Server.Tables.Get<TableMatchThree_Config>()?.Rows.FirstOrDefault() ?? new TableMatchThree_Config();

    /// <summary>
    /// A lobby without a chosen mode plays one against one.
    /// </summary>
    private ModeType Mode => Lobby.Mode == ModeType.MtIdle ? ModeType.Mt1V1 : Lobby.Mode;

    protected override (string, IMessage)? ReturnToLobbyPush =>
        ("room.matchthree.again_push", new SCMatchThreeAgainPush { Canceled = true });

    /// <summary>
    /// OnLeft keeps a leaver's entry in info.Players, so three remaining players of a four-player
    /// round are not enough.
    /// </summary>
    protected override bool HasEnoughPlayers => Players.Count == info.Players.Count;

    protected override void PushVotes(IEnumerable<long> players) =>
        Push("room.matchthree.again_push", new SCMatchThreeAgainPush { SelectedUids = { players } });

    protected override void Begin()
    {
        // Random only for the first round. BeginRound flips the value each time, so the teams
        // alternate in rematches.
        redBegins = Random.Next(2) == 0;
        BeginRound();
    }

    protected override void OnJoined(Player player)
    {
        player.Push("room.matchthree.info_push", info);
        // The board follows the info message only while a round is running. In SInit the player
        // gets it later, from the push in BeginGame.
        if (info.State == State.SRunning) player.Push("room.matchthree.operationend_push", CreateBoardMessage());
    }

    /// <summary>Ends the round if only one team has players left.</summary>
    protected override void OnLeft(Player player)
    {
        info.QuitPlayerUid = player.Uid;
        if (info.State == State.SSettle)
        {
            OnPlayerLeftAfterRound();
            return;
        }
        // With one red and two blue players remaining, the list holds two colors and play goes on.
        // With only blue left, the one-element pattern below matches and blue wins.
        var left = Players.Select(other => info.Players[other.Uid].Color).Distinct().ToList();
        if (left is [var winner]) EndRound(winner);
        // Let the current move finish on everyone's screen, even if its player has left.
        else if (currentMove is not null) FinishMoveWhenAllAreDone();
        else if (info.CurrentPlayerUid == player.Uid) BeginNextTurn();
    }

    protected override void BeginRound()
    {
        playerStats.Clear();
        (currentMove, board) = (null, MatchThreeBoard.CreateRandom(Random));
        info = new SCMatchThreeInfoPush { State = State.SInit, ModeType = Mode, RandSeed = CreateSeed() };
        AddTeams();
        AddPlayers();
        // Must follow AddPlayers, which reads the value for this round's order.
        redBegins = !redBegins;
        Push("room.matchthree.info_push", info);
        RunAfter(SetupTime, BeginGame);
    }

    private void AddTeams()
    {
        // Both teams get the same strength, chosen by the number of players present when the round
        // begins.
        var strength = Players.Count > 2 ? Rules.TeamHP2v2 : Rules.TeamHP;
        foreach (var color in new[] { PlayerColor.PcRed, PlayerColor.PcBlue })
            info.Teams.Add((int)color, new Team { Color = color, Hp = strength, MaxHp = strength });
    }

    /// <summary>Adds the players in their order of play. The teams take turns, and so do the players of each team.</summary>
    private void AddPlayers()
    {
        var (red, blue) = (Sides.First(), Sides.Last());
        var (first, second) = redBegins ? (red, blue) : (blue, red);
        // With red A, B and blue C, D, the order is A, C, B, D if red begins, and C, A, D, B
        // otherwise. Zip stops at the shorter team, so the teams must be equally large for
        // everyone to get a turn.
        turnOrder = [.. first.Zip(second).SelectMany(pair => new[] { pair.First.Uid, pair.Second.Uid })];
        foreach (var player in Players)
        {
            var record = player.CreatePlayerMessage();
            info.Players.Add(player.Uid, new MatchThree.Types.Player
            {
                Uid = player.Uid,
                NickName = record.NickName,
                PhotoUrl = $"avatar:{record.Avatar}",
                Color = red.Contains(player) ? PlayerColor.PcRed : PlayerColor.PcBlue,
                Order = turnOrder.IndexOf(player.Uid) + 1,
                LeftStep = MovesPerTurn,
                StepCountDown = (long)TimePerMove.TotalMilliseconds,
            });
        }
    }

    private void BeginGame()
    {
        // The timer may fire after the round has already left its setup state, for example because
        // a departure ended it.
        if (info.State != State.SInit) return;
        info.State = State.SRunning;
        // Lies in the future by the length of the opening animation: 3 seconds add 3000
        // milliseconds.
        info.StartTime = Clock.Milliseconds + Rules.BeginAnimationDuration * 1000L;
        BeginTurn();
        Push("room.matchthree.operationend_push", CreateBoardMessage());
    }

    /// <summary>
    /// The upper bound is exclusive, so seeds range from 1 to int.MaxValue - 1 and are never 0.
    /// </summary>
    private int CreateSeed() => Random.Next(1, int.MaxValue);

    /// <summary>Creates a message with the board. During a move, it already contains the board after the move.</summary>
    private SCMatchThreeOperationEndPush CreateBoardMessage() => new()
    {
        PlayerId = info.CurrentPlayerUid,
        OperationEnd = new MatchThree.Types.OperationEnd
        {
            OperationType = MatchThree.Types.OperationType.OtInit,
            Board = { (currentMove is null ? board : new MatchThreeBoard(currentMove.Cascade.Colors)).ToRows() },
        },
    };
}
