using DefProto;
using Google.Protobuf;
using Tables;
using ModeType = DefProto.HouseGame.Types.ModeType;
using PlayerColor = DefProto.MatchThree.Types.PlayerColor;
using State = DefProto.MatchThree.Types.State;
using Team = DefProto.MatchThree.Types.Team;

namespace Server;

/// <summary>
/// Two teams at match-three. Every client plays each move on a board of its own and tells what went; here stands what that
/// means, and the board that all agree on.
/// </summary>
public sealed partial class MatchThreeRoom : RematchRoom
{
    private const int StepsOfTurn = 2;

    private static readonly TimeSpan SetupTime = TimeSpan.FromSeconds(1.5);

    private SCMatchThreeInfoPush info = new();
    private MatchThreeBoard board = new();
    private List<long> order = [];
    private bool redBegins;

    private TableMatchThree_Config Rules =>
        Server.Tables.Get<TableMatchThree_Config>()?.Rows.FirstOrDefault() ?? new TableMatchThree_Config();

    private ModeType Mode => Lobby.Mode == ModeType.MtIdle ? ModeType.Mt1V1 : Lobby.Mode;

    protected override (string, IMessage)? Farewell => ("room.matchthree.again_push", new SCMatchThreeAgainPush { Canceled = true });

    protected override bool CanPlayOn => Players.Count == info.Players.Count;

    protected override void TellAgreed(IEnumerable<long> players) =>
        Push("room.matchthree.again_push", new SCMatchThreeAgainPush { SelectedUids = { players } });

    protected override void Begin()
    {
        redBegins = Random.Next(2) == 0;
        BeginRound();
    }

    protected override void OnCame(Player player)
    {
        player.Push("room.matchthree.info_push", info);
        if (info.State == State.SRunning) player.Push("room.matchthree.operationend_push", DescribeBoard());
    }

    /// <summary>A team plays on while one of it is left.</summary>
    protected override void OnLeft(Player player)
    {
        info.QuitPlayerUid = player.Uid;
        if (info.State == State.SSettle)
        {
            GoOnWithoutThem();
            return;
        }
        var left = Players.Select(other => info.Players[other.Uid].Color).Distinct().ToList();
        if (left is [var winner]) Decide(winner);
        // A move that has begun is played to its end on everybody's board, also when its player is gone.
        else if (move is not null) CloseMoveWhenAllAreDone();
        else if (info.CurrentPlayerUid == player.Uid) PassTurn();
    }

    protected override void BeginRound()
    {
        damage.Clear();
        (move, board) = (null, MatchThreeBoard.Draw(Random));
        info = new SCMatchThreeInfoPush { State = State.SInit, ModeType = Mode, RandSeed = DrawSeed() };
        AddTeams();
        AddPlayers();
        redBegins = !redBegins;
        Push("room.matchthree.info_push", info);
        After(SetupTime, BeginGame);
    }

    private void AddTeams()
    {
        var strength = Players.Count > 2 ? Rules.TeamHP2v2 : Rules.TeamHP;
        foreach (var color in new[] { PlayerColor.PcRed, PlayerColor.PcBlue })
            info.Teams.Add((int)color, new Team { Color = color, Hp = strength, MaxHp = strength });
    }

    /// <summary>The teams move by turns, and so do the players of each.</summary>
    private void AddPlayers()
    {
        var (red, blue) = (Sides.First(), Sides.Last());
        var (first, second) = redBegins ? (red, blue) : (blue, red);
        order = [.. first.Zip(second).SelectMany(pair => new[] { pair.First.Uid, pair.Second.Uid })];
        foreach (var player in Players)
        {
            var record = player.Describe();
            info.Players.Add(player.Uid, new MatchThree.Types.Player
            {
                Uid = player.Uid,
                NickName = record.NickName,
                PhotoUrl = $"avatar:{record.Avatar}",
                Color = red.Contains(player) ? PlayerColor.PcRed : PlayerColor.PcBlue,
                Order = order.IndexOf(player.Uid) + 1,
                LeftStep = StepsOfTurn,
                StepCountDown = (long)StepTime.TotalMilliseconds,
            });
        }
    }

    private void BeginGame()
    {
        if (info.State != State.SInit) return;
        info.State = State.SRunning;
        info.StartTime = Clock.Milliseconds + Rules.BeginAnimationDuration * 1000L;
        BeginTurn();
        Push("room.matchthree.operationend_push", DescribeBoard());
    }

    private int DrawSeed() => Random.Next(1, int.MaxValue);

    /// <summary>The board as it lies, or will lie once the running move has ended: who comes meanwhile can't play that one.</summary>
    private SCMatchThreeOperationEndPush DescribeBoard() => new()
    {
        PlayerId = info.CurrentPlayerUid,
        OperationEnd = new MatchThree.Types.OperationEnd
        {
            OperationType = MatchThree.Types.OperationType.OtInit,
            Board = { (move is null ? board : new MatchThreeBoard(move.Cascade.Colors)).ToRows() },
        },
    };
}
