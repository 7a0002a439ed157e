/*
 * Plays match-three between two clients with simulated mouse drags, and checks that boards, turns,
 * hints and messages are right on each screen. A test starts the game with Play, finds the player
 * whose turn it is with WaitForTurn, and moves a piece with DragPieceToMatch or DragPiece. It then
 * waits until the boards have changed and come to rest before it compares them. DescribeBoard
 * turns a board into a string with one letter per square, so boards of different clients and of
 * the server can be compared directly.
 */
using DefProto;
using Mellowfig.Scripts;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;
using Item = Mellowfig.Scripts.Items.Item;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.MiniGames;

public sealed class MatchThreeBoardTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Board_stays_the_same_for_both_players_during_a_game()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        // A client without a board gives an empty string, so 64 letters mean that its board has
        // been created.
        park.RunUntil(() => DescribeBoard(anna).Length == 64 && DescribeBoard(ben).Length == 64);
        Assert.Equal(DescribeBoard(anna), DescribeBoard(ben));
        // The game starts with a multicolour piece in the middle of the board.
        Assert.Equal((char)('a' + 11), DescribeBoard(anna)[4 * 8 + 4]);
        var serverBoard = "";
        // Keeps the latest board that the server sent to anna, written in the same letters as
        // DescribeBoard.
        anna.Do(() => EventDispatcher.Instance.AddListener<SCMatchThreeOperationEndPush>(
            EventType.OnSCMatchThreeOperationEndPush, push => serverBoard = string.Concat(
                push.OperationEnd.Board.SelectMany(row => row.Items).Select(item => (char)('a' + item.Color)))));
        // Six moves make three turns, so the turn passes between the players twice within the
        // loop.
        for (var move = 0; move < 6; move++)
        {
            var mover = WaitForTurn(anna, ben);
            var before = DescribeBoard(mover);
            DragPieceToMatch(mover);
            // Both boards must change first. A board that has not yet received the move is also at
            // rest, and the comparison would pass too early.
            park.RunUntil(() => DescribeBoard(anna) != before && DescribeBoard(ben) != before);
            park.RunUntil(() => IsBoardAtRest(anna) && IsBoardAtRest(ben));
            Assert.Equal(DescribeBoard(anna), DescribeBoard(ben));
            Assert.Equal(0, anna.Do(() => LevelManager.Instance!.GetCombineCount()));
            // A turn has two moves. Check the server's board only after the second one.
            if (move % 2 == 0) continue;
            // The server's board arrives in a push of its own, so it gets some time before the
            // comparison.
            park.Run(3);
            Assert.Equal(serverBoard, DescribeBoard(anna));
        }
    }

    [Fact]
    public void Opponent_sees_both_moves_of_a_turn_when_their_connection_was_interrupted()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var mover = WaitForTurn(anna, ben);
        var other = mover == anna ? ben : anna;
        var boards = 0;
        // The listener is added after the game has started, so it counts only later entries. The
        // count must stay 0: the opponent has to catch up by seeing the moves, not by entering the
        // game again.
        other.Do(() => EventDispatcher.Instance.AddListener(EventType.SubGameEliminateLevelManagerEnterGame, () => boards++));
        park.Run(1);
        other.Connection!.Interrupt(1.3);
        // First swap two pieces of the same colour. They swap back, because this makes no match.
        DragPiece(mover, () => LevelManager.Instance!.field!.squaresArray
            .Select(square => (From: square, To: square.GetNeighborRight()!))
            .First(pair => pair.To?.Item!.BoardColor == pair.From.Item!.BoardColor));
        // The pieces must have swapped back before the board is noted. FindMove must also return a
        // move, because DragPieceToMatch takes its value without a check.
        park.RunUntil(() => mover.Do(() => !LevelManager.Instance!.DragBlocked && MatchThreeMoveFinder.FindMove() is not null));
        var before = DescribeBoard(mover);
        DragPieceToMatch(mover);
        park.RunUntil(() => DescribeBoard(anna) != before && DescribeBoard(ben) != before);
        park.RunUntil(() => IsBoardAtRest(anna) && IsBoardAtRest(ben));
        Assert.Equal(DescribeBoard(anna), DescribeBoard(ben));
        Assert.Equal(0, boards);
    }

    [Fact]
    public void Piece_can_be_dragged_as_soon_as_no_piece_is_falling()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var mover = WaitForTurn(anna, ben);
        DragPieceToMatch(mover);
        // Waits for the fall to begin. Without this step the next wait could end before the first
        // match has had any effect.
        park.RunUntil(() => !mover.Do(() => LevelManager.Instance!.IsStopFallingActual()));
        park.RunUntil(() => mover.Do(() => MatchThreeMoveFinder.FindMove() is not null && LevelManager.Instance!.GetCombineCount() == 0));
        DragPieceToMatch(mover);
        // The second drag does not wait for IsBoardAtRest. A blocked board on which nothing falls
        // shows that the swap was accepted, and the fall that follows shows that it made a match.
        Assert.True(mover.Do(() => LevelManager.Instance!.DragBlocked && LevelManager.Instance.IsStopFallingActual()));
        park.RunUntil(() => !mover.Do(() => LevelManager.Instance!.IsStopFallingActual()));
    }

    [Fact]
    public void Spectator_sees_when_the_pieces_change_colour()
    {
        ParkPlayer[] players = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        // All three players get the same room before the game starts, so that carl finds this game
        // when he goes to the lobby.
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        park.Play(SubGameType.Eliminate, players[0], players[1]);
        var spectator = players[2];
        spectator.Do(() => SubGameNavigation.GoToLobby(SubGameType.Eliminate));
        park.RunUntil(() => DescribeBoard(spectator).Length == 64);
        park.Run(1);

        // Give all pieces except the multicolour one a new colour, as the game does when no move is possible.
        var colors = new int[8, 8];
        for (var i = 0; i < 64; i++) colors[i % 8, i / 8] = DescribeBoard(spectator)[i] - 'a' is < 6 and var color ? (color + 1) % 6 : 11;
        var end = new MatchThree.Types.OperationEnd { Board = { new Server.MatchThreeBoard(colors).ToRows() } };
        // Only carl's client receives this event, so the boards of the two players and the server
        // stay as they were. Colour 0 became 1 and colour 5 became 0, so equal pieces stay equal
        // and the new colours form no new match.
        spectator.Do(() => EventDispatcher.Instance.DispatchEvent(
            EventType.OnSCMatchThreeOperationEndPush, new SCMatchThreeOperationEndPush { OperationEnd = end }));
        var mixed = string.Concat(end.Board.SelectMany(row => row.Items).Select(item => (char)('a' + item.Color)));
        park.RunUntil(() => DescribeBoard(spectator) == mixed);
    }

    [Fact]
    public void Player_who_hesitates_is_shown_a_possible_move()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var mover = WaitForTurn(anna, ben);
        var other = mover == anna ? ben : anna;
        park.Run(3);
        // A hint marks the pieces that take part in the possible move, so a few pieces beckon, and
        // only for the player whose turn it is.
        Assert.InRange(CountHints(mover), 3, 4);
        Assert.Equal(0, CountHints(other));
        DragPieceToMatch(mover);
        park.Run(1);
        Assert.Equal(0, CountHints(mover));

        // Wait until the time for the player's second move is up.
        park.Wait(25);
        // When the time is up, the turn passes to the opponent, and the hints must move to that
        // player's screen.
        park.RunUntil(() => CountHints(other) > 0);
        Assert.Equal(0, CountHints(mover));

        static int CountHints(ParkPlayer player) =>
            player.World.FindAll<Item>().Count(item => item.Get<Animator>()!.GetStateName() == "Beckon");
    }

    [Fact]
    public void Player_who_clicks_a_piece_is_told_to_drag_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Eliminate, anna, ben);
        var mover = WaitForTurn(anna, ben);
        DragPieceToMatch(mover);
        // A real drag must not bring up the advice, which is meant for clicks.
        Assert.False(IsTold());
        park.RunUntil(() => IsBoardAtRest(mover));
        // Start and target are the same square, so the pointer is pressed and released without
        // moving, which makes a click.
        DragPiece(mover, () => (LevelManager.Instance!.field!.squaresArray[0], LevelManager.Instance.field.squaresArray[0]));
        Assert.True(IsTold());

        bool IsTold() => mover.World.FindAll<Text>().Any(text => text.Value == "拖动图案，和旁边的交换位置");
    }

    /// <summary>
    /// Writes colour 0 as "a", colour 1 as "b" and colour 11, the multicolour piece, as "l". An
    /// empty square becomes "?", and a client without a level or field gives an empty string.
    /// </summary>
    private static string DescribeBoard(ParkPlayer player) =>
        player.Do(
            () =>
                string.Concat(
                    (LevelManager.Instance?.field?.squaresArray ?? []).Select(
                        square => square.Item is { } item ? (char)('a' + item.BoardColor) : '?')));

    /// <summary>
    /// Needs a running level. Both conditions count, because dragging can be blocked while nothing
    /// falls, for example during a swap.
    /// </summary>
    private static bool IsBoardAtRest(ParkPlayer player) =>
        player.Do(() => LevelManager.Instance!.IsStopFalling() && !LevelManager.Instance.DragBlocked);

    /// <summary>
    /// Returns the player who may move now. It looks up to 40 times, every 0.5 seconds, so it gives
    /// up after 20 seconds and then returns null.
    /// </summary>
    private ParkPlayer WaitForTurn(ParkPlayer anna, ParkPlayer ben)
    {
        ParkPlayer? mover = null;
        for (var i = 0; i < 40 && mover is null; i++)
        {
            park.Run(0.5);
            // Being the current player is not enough: the start time of the turn must also have
            // passed on the server's clock.
            mover = new[] { anna, ben }.FirstOrDefault(player => player.Do(() =>
                SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is { } game && game.IsSelfCurrentPlay()
                && game.SCMatchThreeInfoData!.StartTime < TimeUtil.GetServerTimeStampToMilliseconds()));
        }
        return mover!;
    }

    /// <summary>Drags a piece with the mouse to make a match.</summary>
    private void DragPieceToMatch(ParkPlayer player) => DragPiece(player, () => MatchThreeMoveFinder.FindMove()!.Value);

    private void DragPiece(ParkPlayer player, Func<(Square From, Square To)> chooseMove)
    {
        // The squares are chosen and converted to screen positions in one step on the player's
        // client, before the pointer moves.
        var (from, to) = player.Do(() =>
        {
            var move = chooseMove();
            var camera = player.World.Visuals.MainCamera!;
            return (ToVector2(camera.ToScreen(move.From.Transform.Position)), ToVector2(camera.ToScreen(move.To.Transform.Position)));
        });
        var input = player.World.Input.Frame;
        input.PointerPosition = from;
        park.Run(0.05);
        input.IsLeftButtonDown = true;
        park.Run(0.05);
        // The pointer moves in six equal steps with the park running after each one, so the game
        // sees a drag and not a jump. The last step has the factor 1 and ends on the target.
        for (var i = 1; i <= 6; i++)
        {
            input.PointerPosition = Vector2.Lerp(from, to, i / 6f);
            park.Run();
        }
        input.IsLeftButtonDown = false;
        park.Run(0.05);
    }

    private static Vector2 ToVector2(Vector3 position) => new(position.X, position.Y);
}
