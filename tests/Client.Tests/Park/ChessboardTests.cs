/*
 * Plays gobang on the chessboard with ID 13001 through several game clients in one simulated park,
 * and checks what the clients show of seats, pieces, camera and residents. A test acts for a
 * player inside Do, lets time pass with Run, Wait or RunUntil so that the change can spread, and
 * then reads the state of a client, often that of another player. Singletons such as
 * GameService.Instance are used inside Do, because they must resolve to the client of that player.
 * The helpers at the end only send requests, so a test has to let time pass before it checks their
 * effect.
 */
using System.Numerics;
using Facility = DefProto.Facility.Types.Type;

namespace Client.Tests.Park;

public sealed class ChessboardTests
{
    private const int Id = 13001;

    /// <summary>
    /// Anna and Ben act, while most checks read Carl's client. He has no seat, so they show that
    /// onlookers also receive new, moved, dropped and removed pieces.
    /// </summary>
    [Fact]
    public void All_players_see_the_pieces_in_the_same_places()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        SitDown(anna, Gobang.WhiteSlotID);
        SitDown(ben, Gobang.BlackSlotID);
        park.RunUntil(() => anna.Self!.IsInBoardView && ben.Self!.IsInBoardView);
        // Carl can't sit down here, because the seat is already taken.
        SitDown(carl, Gobang.WhiteSlotID);
        anna.Do(() => GameService.Instance.GobangNewChessman(Id, true, FindBoard(anna).BoardCoordToWorldPosition(0, 12)));
        park.Run(0.3);
        Assert.True(anna.Do(() => FindBoard(anna).GetSelfHandleChessman()) is { IsWhiteSide: true });
        var position = anna.Do(() => FindBoard(anna).BoardCoordToWorldPosition(4, -3));
        anna.Do(() => GameService.Instance.GobangMoveChessman(Id, position));
        park.Run(0.3);
        // Single also proves that Carl sees just one piece. Moving it must not create a second
        // one.
        Assert.InRange(Vector3.Distance(position, FindPieces(carl).Single().Transform.Position), 0, 0.01f);
        anna.Do(() => GameService.Instance.GobangPutdownChessman(Id, 9, -9));
        park.Run(0.3);
        Assert.Equal([(9, -9)], GetPiecePositions(carl));

        // A piece that is put on top of another one must return to its old place.
        anna.Do(() => GameService.Instance.GobangNewChessman(Id, false, default));
        anna.Do(() => GameService.Instance.GobangPutdownChessman(Id, 0, 0));
        park.Run(0.3);
        // Ben picks up Anna's white piece, so he needs its ID. The piece Anna has just put on (0,
        // 0) is black, which leaves a single white one to find.
        var taken = FindPieces(ben).Single(chessman => chessman.IsWhiteSide).ID;
        ben.Do(() => GameService.Instance.GobangPickupChessman(Id, taken, true, default));
        park.Run(0.3);
        Assert.Equal(2, FindPieces(carl).Count);
        ben.Do(() => GameService.Instance.GobangPutdownChessman(Id, 0, 0));
        // The white piece was dropped on the occupied point (0, 0), so it has to go back to (9,
        // -9). The list is sorted, which is why (0, 0) comes first whichever piece was made first.
        park.RunUntil(() => GetPiecePositions(carl) is [(0, 0), (9, -9)]);

        anna.Do(() => anna.Self!.GobangOpView!.Back());
        // Back only leaves the view of the board, and the player stays seated. Walking is what
        // makes her stand up, so both steps are needed before IsCarried can become false.
        anna.Do(() => anna.Self!.moveVector = new(0, 1));
        park.RunUntil(() => !anna.Self!.IsCarried);
        Assert.False(anna.Self!.IsFrozen || carl.See(anna)!.IsCarried);
        Assert.Equal(2, FindPieces(ben).Count);
        ben.Do(() => GameService.Instance.GobangReset(Id));
        park.Run(0.3);
        Assert.Empty(GetPiecePositions(carl));
    }

    [Fact]
    public void Players_who_sit_down_at_the_same_moment_both_get_a_seat()
    {
        using var park = new TestPark();
        ParkPlayer[] friends = [park.Join("anna"), park.Join("ben")];
        // Both friends ask for the white seat with no run in between. The one who comes second
        // must therefore get the other seat instead of being refused.
        foreach (var friend in friends) SitDown(friend, Gobang.WhiteSlotID);
        park.RunUntil(() => Array.TrueForAll(friends, friend => friend.Self!.IsInBoardView));
    }

    [Fact]
    public void Player_is_told_when_others_have_just_taken_both_seats()
    {
        using var park = new TestPark();
        ParkPlayer[] friends = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        foreach (var friend in friends)
            friend.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.TryPlayGobang(
                FindBoard(friend), FindBoard(friend).WhiteSlot));
        park.Run(0.5);
        // The board has two seats for three players. Single fails unless exactly one of them is
        // left standing, whoever that is.
        var standingPlayer = friends.Single(friend => !friend.Self!.IsCarried);
        Assert.Contains(standingPlayer.World.FindAll<HintText>(), hint => hint.m_Text!.Value == "该设施已有玩家游玩");
    }

    /// <summary>
    /// With a delay of 0.2, the client shows the dragged piece before the answer to its own move
    /// can arrive. An outdated position that is applied on arrival would pull the piece back
    /// towards the heap.
    /// </summary>
    [Fact]
    public void Dragged_piece_does_not_jump_back_on_a_slow_connection()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0.2);
        SitDown(anna, Gobang.WhiteSlotID);
        park.RunUntil(() => anna.Self!.IsInBoardView);
        park.Run(1);
        var point = anna.Do(() => FindBoard(anna).BoardCoordToWorldPosition(3, -4));
        anna.Hand.Drag(GetScreenPosition(FindBoard(anna).Object.Find("WhiteChessHeap")!.Transform.Position + new Vector3(0, 0.1f, 0)),
            GetScreenPosition(point));
        for (var i = 0; i < 60; i++)
        {
            park.Run();
            // The position is checked after every single step, because a jump back might last only
            // a moment. The loop has nothing to check until the piece exists, and the RunUntil
            // below proves that it was made and put down at (3, -4).
            foreach (var chessman in FindPieces(anna)) Assert.InRange(Vector3.Distance(point, chessman.Transform.Position), 0, 0.5f);
        }
        park.RunUntil(() => GetPiecePositions(anna) is [(3, -4)]);

        // The pattern "is var" matches every value, so it only gives the result a name inside the
        // expression, and the default branch is never taken.
        Vector2 GetScreenPosition(Vector3 position) =>
            anna.World.Visuals.MainCamera!.ToScreen(position) is var seen ? new Vector2(seen.X, seen.Y) : default;
    }

    [Fact]
    public void Player_sits_down_at_the_board_when_they_click_a_piece()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        SitDown(anna, Gobang.WhiteSlotID);
        PutPiece(anna, 0);
        ben.Do(() =>
        {
            // Ben stands in front of the board and looks along the positive Z axis towards it, so
            // that the piece is on his screen and can be clicked.
            ben.Self!.ForceSetPosition(FindBoard(ben).Transform.Position + new Vector3(-1, 0, -3.5f));
            CameraController.Instance!.LookForward(Vector3.UnitZ, 25);
        });
        park.Run(1);
        var seen = ben.World.Visuals.MainCamera!.ToScreen(FindPieces(ben).Single().Transform.Position + new Vector3(0, 0.02f, 0));
        ben.Hand.Press(new Vector2(seen.X, seen.Y));
        park.RunUntil(() => ben.Self!.IsInBoardView);
    }

    [Fact]
    public void Game_at_a_chessboard_pauses_while_a_gift_is_shown()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        SitDown(anna, Gobang.WhiteSlotID);
        SitDown(ben, Gobang.BlackSlotID);
        park.RunUntil(() => anna.Self!.IsInBoardView && ben.Self!.IsInBoardView);
        // Other pop-up windows would take the place of the gift window that is expected in
        // anna.Window below.
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        park.Run(0.3);
        // Ben holds this piece without putting it down, so his move is still unfinished when the
        // gift interrupts the game.
        ben.Do(() => GameService.Instance.GobangNewChessman(Id, false, default));
        anna.Do(() => anna.Self!.GobangOpView!.OnFailureGift());
        park.Run(0.3);
        anna.Press(Assert.IsType<SendCarriageGiftController>(anna.Window).OnClickGive);
        park.RunUntil(() => FindBoard(ben).HasGifts && FindBoard(anna).HasGifts);
        // Both players must leave the board view while the gift is shown, not only the one who
        // gives it. Five seconds later both must be back in it without doing anything.
        Assert.False(anna.Self!.IsInBoardView || ben.Self!.IsInBoardView);
        park.Run(5);
        Assert.True(anna.Self.IsInBoardView && ben.Self!.IsInBoardView && !FindBoard(ben).HasGifts);
        // The gift has interrupted the move, so no new piece may be on the board.
        Assert.Empty(FindPieces(anna));
        anna.Do(() => anna.Self.GobangOpView!.Back());
        park.Run(3);
        // After Anna has left the board view, her camera must no longer look steeply down at the
        // board.
        Assert.InRange(anna.Do(() => CameraController.Instance!.tpCameraPosObj.Transform.Angles.X), 0, 15);
    }

    [Fact]
    public void Dragged_piece_returns_to_its_place_when_the_player_looks_up_from_the_board()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        SitDown(anna, Gobang.BlackSlotID);
        park.RunUntil(() => anna.Self!.IsInBoardView);
        PutPiece(anna, 2, 1);
        park.Run(0.5);
        // Open the chat. It must disappear after the message is sent, because it covers the pieces.
        anna.Hand.Press(Key.Enter);
        anna.Hand.TypeText("来");
        Assert.NotNull(anna.World.FindFirst<MainWorldChat>());
        anna.Hand.Press(Key.Enter);
        Assert.Null(anna.World.FindFirst<MainWorldChat>());
        var seen = anna.World.Visuals.MainCamera!.ToScreen(Assert.Single(FindPieces(anna)).Transform.Position);
        // The test changes this input frame itself instead of using Hand, because the button has
        // to stay down while Anna leaves the board view in the middle of the drag.
        var (input, position) = (anna.World.Input.Frame, new Vector2(seen.X, seen.Y));
        input.PointerPosition = position;
        park.Run(0.1);
        input.IsLeftButtonDown = true;
        park.Run(0.3);
        Assert.NotNull(anna.Do(() => FindBoard(anna).GetSelfHandleChessman()));
        anna.Do(() => anna.Self!.GobangOpView!.Back());
        // The pointer travels 20 times (20, 10), which is 400 to the right and 200 along the other
        // axis. A piece that still followed it would be far from (2, 1) when the button is
        // released.
        for (var i = 0; i < 20; i++)
        {
            input.PointerPosition += new Vector2(20, 10);
            park.Run(0.05);
        }
        input.IsLeftButtonDown = false;
        park.Run(0.5);
        Assert.Equal([(2, 1)], GetPiecePositions(anna));
        Assert.True(anna.Self!.IsCarried);
        Assert.False(anna.Self.IsInBoardView);

        // Players who look up from the board can open other windows.
        anna.Press("传送");
        park.RunUntil(() => anna.Window is TransferSceneController);
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => anna.Window is null);
        park.Run(0.5);
        // The first Escape closed the window. Only this second one may make Anna stand up, so a
        // single key press must not do both.
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => !anna.Self.IsCarried);
    }

    [Fact]
    public void Resident_always_blocks_four_pieces_in_a_row_but_only_sometimes_three()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        SitDown(anna, Gobang.BlackSlotID);
        var blockedThrees = 0;
        // The answer to three in a row is partly random, so one round proves nothing. Over 12
        // rounds the resident must block at least 2 and at most 10 times, while a row of four must
        // be blocked in each round.
        for (var round = 0; round < 12; round++)
        {
            foreach (var x in new[] { 0, 1, 2 }) PutPiece(anna, x);
            var answer = WaitForMove(1);
            if (answer is (-1, 0) or (3, 0)) blockedThrees++;
            // Make a row of four pieces with one open end.
            PutPiece(anna, answer == (3, 0) ? -1 : 3);
            Assert.Contains(WaitForMove(2), new[] { (-2, 0), (-1, 0), (4, 0) });
            anna.Do(() => GameService.Instance.GobangReset(Id));
            park.Run(0.5);
        }
        Assert.InRange(blockedThrees, 2, 10);

        (int, int) WaitForMove(int number)
        {
            var before = GetPiecePositions(anna, isWhite: true);
            // This waits up to 30 seconds for the white pieces to reach the number. A piece in the
            // resident's hand already counts, so its final position is read only after the extra
            // second below. If no move was made, Single fails.
            for (var i = 0; i < 60 && GetPiecePositions(anna, isWhite: true).Count < number; i++) park.Run(0.5);
            // Wait until the resident has put their piece on the board.
            park.Run(1);
            return GetPiecePositions(anna, isWhite: true).Except(before).Single();
        }
    }

    /// <summary>If the friend doesn't sit down, a resident must take the seat again.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Resident_gives_up_their_seat_when_a_friend_of_the_player_arrives(bool sitsDown)
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        SitDown(anna, Gobang.BlackSlotID);
        // The resident has to be seated before Ben comes near. Otherwise the test would not show
        // that a resident gives up a seat they already have.
        for (var i = 0; i < 60 && anna.Do(() => FindBoard(anna).WhitePlayer) is null; i++) park.Run(0.5);
        Assert.NotNull(anna.Do(() => FindBoard(anna).WhitePlayer));
        ben.Do(() => ben.Self!.ForceSetPosition(FindBoard(ben).Transform.Position + new Vector3(-1, 0, -3)));
        park.RunUntil(() => ben.Do(() => FindBoard(ben).WhitePlayer) is null);
        if (sitsDown) SitDown(ben, Gobang.WhiteSlotID);
        park.Wait(40);
        // The seat must be taken in both cases, since an empty one would throw here. It belongs to
        // Ben if he sat down, and to somebody else if he didn't.
        Assert.Equal(sitsDown, anna.Do(() => FindBoard(anna).WhitePlayer!.playerData.uid) == ben.Uid);
    }

    /// <summary>
    /// The cases are a friend who stays away, one who is near from the start, and one who arrives 3
    /// seconds after Anna has sat down.
    /// </summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void Resident_waits_before_taking_the_seat_when_a_friend_of_the_player_is_near(bool isNear, bool comesLater)
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        if (isNear && !comesLater) MoveBenNearby();
        park.Run(1);
        SitDown(anna, Gobang.BlackSlotID);
        park.Run(3);
        if (comesLater) MoveBenNearby();
        park.Run(13);
        // This is 16 seconds after Anna sat down. The seat must still be empty if Ben is near and
        // taken if he is not. After 25 more seconds, a resident must have stopped waiting for Ben.
        Assert.Equal(isNear, anna.Do(() => FindBoard(anna).WhitePlayer) is null);
        park.Wait(25);
        Assert.NotNull(anna.Do(() => FindBoard(anna).WhitePlayer));

        // Moves Ben to a place about as far from the player as the next chessboard.
        void MoveBenNearby() => ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(-29, 0, -6)));
    }

    /// <summary>
    /// Residents don't use chessboards near a player. They never use the first one, because the guide book leads players there.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Residents_leave_a_chessboard_free_for_players(bool isNear)
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        if (isNear) anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-36, 0, -11)));
        var (havePlayed, haveUsedFirstBoard) = (false, false);
        // The boards are sampled every 2 seconds for 300 seconds. The results are collected with
        // |=, so a game that has ended before the last sample still counts.
        for (var i = 0; i < 150; i++)
        {
            park.Wait(2);
            havePlayed |= anna.Do(() => anna.World.FindAll<Gobang>().Any(board => board.WhitePlayer is not null));
            haveUsedFirstBoard |= anna.Do(() => FindBoard(anna).WhitePlayer is not null);
        }
        // When Anna is far away, residents must have played somewhere, which shows that the unused
        // first board is not just due to idle residents.
        Assert.Equal((!isNear, false), (havePlayed, haveUsedFirstBoard));
    }

    [Fact]
    public void Resident_also_answers_a_move_that_the_player_made_too_early()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        SitDown(anna, Gobang.BlackSlotID);
        PutPiece(anna, 0);
        // The steps are short, so that the loop ends soon after the resident's piece appears and
        // Anna's next move comes before it is put down.
        for (var i = 0; i < 200 && GetPiecePositions(anna, isWhite: true).Count == 0; i++) park.Run(0.2);
        // Make a move while the resident is still holding their first piece.
        PutPiece(anna, 5, 5);
        park.RunUntil(() => GetPiecePositions(anna, isWhite: true).Count == 2);
    }

    [Fact]
    public void Resident_joins_a_player_after_the_opponent_has_left()
    {
        using var park = new TestPark(residents: 1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        SitDown(anna, Gobang.BlackSlotID);
        SitDown(ben, Gobang.WhiteSlotID);
        park.Run(10);
        // Ben's client is closed while he is seated, so he never asks to stand up. His seat must
        // become free all the same.
        park.CloseClient(ben);
        for (var i = 0; i < 60 && FindBoard(anna).WhitePlayer is null; i++) park.Run(1);
        Assert.NotNull(FindBoard(anna).WhitePlayer);
    }

    [Fact]
    public void Resident_starts_a_new_game_when_the_board_is_full()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        SitDown(anna, Gobang.BlackSlotID);
        for (var x = -9; x <= 9; x++)
        {
            for (var y = -9; y <= 9; y++)
            {
                // Fill the board in a pattern that contains no row of five.
                PutPiece(anna, x, y, isWhite: ((x + 9) / 2 + y) % 2 == 0);
                park.Wait(0.03);
            }
        }
        // The board has 19 by 19 points, so 361 pieces fill it.
        for (var i = 0; i < 60 && GetPiecePositions(anna).Count < 361; i++) park.Wait(1);
        Assert.Equal(361, GetPiecePositions(anna).Count);
        park.Wait(20);
        // The board must have been cleared, but the new game may already contain a few pieces, so
        // the count needn't be 0.
        Assert.InRange(GetPiecePositions(anna).Count, 0, 20);
    }

    /// <summary>
    /// Makes a piece and puts it down at once. Putting down takes no piece ID and acts on the piece
    /// in the player's hand, so the order matters. The first position doesn't matter and is left at
    /// its default.
    /// </summary>
    private static void PutPiece(ParkPlayer player, int x, int y = 0, bool isWhite = false) => player.Do(() =>
    {
        GameService.Instance.GobangNewChessman(Id, isWhite, default);
        GameService.Instance.GobangPutdownChessman(Id, x, y);
    });

    /// <summary>
    /// Only asks for the seat. The request can be refused or lead to the other seat, so callers
    /// check the result themselves.
    /// </summary>
    private static void SitDown(ParkPlayer player, int seatId) =>
        player.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.Tchessboard, Id, default, 0, seatId));

    private static Gobang FindBoard(ParkPlayer player) => player.World.FindAll<Gobang>().First(board => board.ID == Id);

    /// <summary>
    /// The list is a copy made inside Do, so it doesn't change while the test goes on. It also
    /// contains pieces that are still in somebody's hand.
    /// </summary>
    private static List<Chessman> FindPieces(ParkPlayer player) => player.Do(() => player.World.FindAll<Chessman>().ToList());

    /// <summary>
    /// Turns the pieces a player sees into board coordinates, for one color or for both if isWhite
    /// is null. They are sorted by x and then by y, so tests can compare them without knowing the
    /// order in which the pieces were made.
    /// </summary>
    private static List<(int, int)> GetPiecePositions(ParkPlayer player, bool? isWhite = null) =>
        [.. FindPieces(player)
            .Where(chessman => isWhite is null || chessman.IsWhiteSide == isWhite)
            .Select(chessman => FindBoard(player).WorldPositionToBoardCoord(chessman.Transform.Position))
            .Order()];
}
