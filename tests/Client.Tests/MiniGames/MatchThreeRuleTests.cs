/*
 * Checks the rules of match-three on the client: which pieces a match or special swap removes, how
 * pieces fall, and what happens to walls and other layers. A MatchThreeTestBoard is built from a
 * string of eight rows with spaces between them, and from level XML where squares need special
 * contents. Swap makes the move, after which the tests read GetRows, RemovedGroups or the fields
 * of the manager. For boards of plain and multicolour pieces, AssertServerAgrees lets the server
 * calculate the same swap and compares the results.
 */
using Mellowfig.Scripts;
using Mellowfig.Scripts.Level;

namespace Client.Tests.MiniGames;

/// <summary>
/// Manager and AI.Instance are static, so the tests depend on running one at a time. xUnit does
/// this for the tests of one class.
/// </summary>
public sealed class MatchThreeRuleTests
{
    /// <summary>A board without any matches or possible moves.</summary>
    private const string BoardWithoutMatches = "abcdabcd cdabcdab abcdabcd cdabcdab abcdabcd cdabcdab abcdabcd cdabcdab";

    [Fact]
    public void Swap_without_a_match_is_undone()
    {
        using var board = new MatchThreeTestBoard(BoardWithoutMatches);
        // The swap puts "b" at 2,3 and "a" at 3,3. Neither has an equal neighbour there, so both
        // must go back.
        board.Swap(2, 3, 3, 3);
        Assert.Equal(BoardWithoutMatches, board.GetRows());
        Assert.Empty(board.RemovedGroups);
    }

    // Moves a piece to column 2, row 3, where it completes a shape. Positions are written as "column,row".
    [Theory]
    [InlineData("three in a row", "2,2", "0,3 1,3", 3, false)]
    [InlineData("four in a row sweep the column", "2,2", "0,3 1,3 3,3", 11, false)]
    [InlineData("four in a column sweep the row", "1,3", "2,1 2,2 2,4", 11, false)]
    [InlineData("five in a row leave a piece of all colours", "2,2", "0,3 1,3 3,3 4,3", 5, true)]
    [InlineData("a corner takes all around it", "2,2", "0,3 1,3 2,4 2,5", 13, false)]
    [InlineData("a cross takes all around it", "2,2", "1,3 3,3 2,4 2,5", 13, false)]
    public void Removed_pieces_depend_on_the_shape_of_a_match(
        string _, string movedPiece, string otherPieces, int removedCount, bool leavesSpecial)
    {
        // The base board has only the letters a to d, so the shape is made by the placed "e"
        // pieces alone.
        using var board = new MatchThreeTestBoard(PlacePieces(BoardWithoutMatches, 'e', $"{movedPiece} {otherPieces}"));
        board.Swap(movedPiece[0] - '0', movedPiece[2] - '0', 2, 3);
        // Only the first group is checked, because falling pieces can make more matches. Four in a
        // row with a swept column give 4 + 8 - 1 = 11, as one piece lies in both.
        Assert.Equal(removedCount, board.RemovedGroups[0]);
        Assert.Equal(leavesSpecial, board.GetRows().Contains('*'));
        Assert.DoesNotContain('_', board.GetRows());
        Assert.Equal(0, MatchThreeTestBoard.Manager.GetCombineCount());
        Assert.NotEmpty(AI.Instance!.FindMove());
        // The board has changed by now, so the server gets the starting position built again from
        // the same positions.
        AssertServerAgrees(board, PlacePieces(BoardWithoutMatches, 'e', $"{movedPiece} {otherPieces}"),
            (movedPiece[0] - '0', movedPiece[2] - '0'), (2, 3));
    }

    [Fact]
    public void Multicolour_piece_removes_one_colour_and_two_of_them_remove_everything()
    {
        using var one = new MatchThreeTestBoard(PlacePieces(BoardWithoutMatches, '*', "4,4"));
        one.Swap(4, 4, 5, 4);
        // The multicolour piece was swapped with a piece of colour b, so all pieces of this colour disappear.
        Assert.Equal(BoardWithoutMatches.Count(letter => letter == 'b'), one.RemovedGroups[0]);
        AssertServerAgrees(one, PlacePieces(BoardWithoutMatches, '*', "4,4"), (4, 4), (5, 4));

        using var two = new MatchThreeTestBoard(PlacePieces(BoardWithoutMatches, '*', "4,4 5,4"));
        two.Swap(4, 4, 5, 4);
        // The first group must hold 63 pieces, and the board must be full again afterwards.
        Assert.Equal(63, two.RemovedGroups[0]);
        Assert.DoesNotContain('_', two.GetRows());
        AssertServerAgrees(two, PlacePieces(BoardWithoutMatches, '*', "4,4 5,4"), (4, 4), (5, 4));

        // If two multicolour pieces are swapped, a third one on the board disappears as well.
        using var three = new MatchThreeTestBoard(PlacePieces(BoardWithoutMatches, '*', "4,4 5,4 1,1"));
        three.Swap(4, 4, 5, 4);
        Assert.DoesNotContain('*', three.GetRows());
        AssertServerAgrees(three, PlacePieces(BoardWithoutMatches, '*', "4,4 5,4 1,1"), (4, 4), (5, 4));
    }

    [Theory]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(6)]
    [InlineData(7)]
    public void Server_and_client_agree_when_a_match_removes_a_multicolour_piece(int row)
    {
        // The swap completes four "e" in row 3 and so sweeps column 2. The multicolour piece lies
        // in that column, below the match, and is hit in each of the four cases.
        var before = PlacePieces(PlacePieces(BoardWithoutMatches, 'e', "2,2 0,3 1,3 3,3"), '*', $"2,{row}");
        using var board = new MatchThreeTestBoard(before);
        board.Swap(2, 2, 2, 3);
        AssertServerAgrees(board, before, (2, 2), (2, 3));
    }

    /// <summary>The match is in the top row, so new pieces fall in and match again almost immediately.</summary>
    [Fact]
    public void Server_and_client_agree_when_a_new_multicolour_piece_is_removed_immediately()
    {
        // The swap completes five "e" in columns 3 to 7 of the top row, which leaves a multicolour
        // piece. With "b" at 1,0 and 2,0, and at 3,1 and 3,2, a new "b" at 3,0 matches in both
        // directions at once. The "d" at 3,3 replaces a "b" that would make three in a column
        // before the swap.
        var before = PlacePieces(PlacePieces(PlacePieces(BoardWithoutMatches, 'e', "3,0 4,0 6,0 7,0 5,1"), 'b', "2,0 3,2"), 'd', "3,3");
        using var board = new MatchThreeTestBoard(before);
        board.Swap(5, 1, 5, 0);
        AssertServerAgrees(board, before, (5, 1), (5, 0));
    }

    [Fact]
    public void Time_bombs_are_removed_like_plain_pieces()
    {
        const string Bombs = "<square at=\"2 2\"><piece type=\"TimeBomb\"/></square><square at=\"2 3\"><piece type=\"TimeBomb\"/></square>";
        // The string sets the colours and the XML sets the kind of piece. After the swap, the bomb
        // with colour "e" completes the row, and the other one moves up out of the match.
        using var board = new MatchThreeTestBoard(
            PlacePieces(BoardWithoutMatches, 'e', "2,2 0,3 1,3"), $"<level><field>{Bombs}</field></level>");
        board.Swap(2, 2, 2, 3);
        Assert.Equal(3, board.RemovedGroups[0]);
    }

    [Fact]
    public void Pieces_get_new_colours_when_no_move_is_possible()
    {
        // Squares 8 to 63 become holes, so only the top row remains, and pieces can only be
        // swapped sideways.
        var holes = string.Concat(Enumerable.Range(8, 56).Select(i => $"<hole at=\"{i % 8} {i / 8}\"/>"));
        using var board = new MatchThreeTestBoard("eaeebcdb", $"<level colorLimit=\"5\"><field>{holes}</field></level>");
        // The swap turns "eaeebcdb" into "aeeebcdb", which has three "e" in a row.
        board.Swap(0, 0, 1, 0);
        Assert.Equal(3, board.RemovedGroups[0]);
        Assert.NotEmpty(AI.Instance!.FindMove());
    }

    [Fact]
    public void Match_removes_only_one_layer_of_a_wall()
    {
        const string Wall = "<layer type=\"EmptySquare\"/><layer type=\"SolidBlock\"/><layer type=\"SolidBlock\"/>";
        using var board = new MatchThreeTestBoard(
            PlacePieces(BoardWithoutMatches, 'e', "3,4 1,5 2,5"), $"<level><field><square at=\"3 6\">{Wall}</square></field></level>");
        var square = MatchThreeTestBoard.Manager.field!.GetSquare(3, 6)!;
        // The type is that of the top layer, and subSquares holds the layers below it. One empty
        // layer and two blocks make three.
        Assert.Equal((SquareTypes.SolidBlock, 3), (square.type, square.subSquares.Count + 1));
        // A row takes nine characters with its space, so column 3 of row 6 is at 6 * 9 + 3 = 57. A
        // walled square holds no piece.
        Assert.Equal('_', board.GetRows()[6 * 9 + 3]);
        // The square below the wall must have been filled from the side.
        Assert.DoesNotContain('_', board.GetRows()[(7 * 9)..]);
        // This completes 1,5 to 3,5, and the last of these pieces lies directly above the wall.
        board.Swap(3, 4, 3, 5);
        Assert.Single(square.subSquares);
        Assert.Equal(SquareTypes.SolidBlock, square.type);
        // The wall still stands, so its square must be the only one without a piece.
        Assert.Equal(1, board.GetRows().Count(letter => letter == '_'));
    }

    [Fact]
    public void New_pieces_fill_the_gap_when_a_wall_in_the_top_row_breaks()
    {
        const string Wall = "<layer type=\"EmptySquare\"/><layer type=\"SolidBlock\"/>";
        using var board = new MatchThreeTestBoard(
            PlacePieces(BoardWithoutMatches, 'e', "1,1 2,1 3,2"), $"<level><field><square at=\"3 0\">{Wall}</square></field></level>");
        Assert.Equal('_', board.GetRows()[3]);
        // The match at 1,1 to 3,1 touches the wall from below. When its only block breaks, the
        // square at 3,0 opens and must be filled from above the board.
        board.Swap(3, 2, 3, 1);
        Assert.DoesNotContain('_', board.GetRows());
    }

    [Theory]
    [InlineData(
        "past stones",
        "<square at=\"2 1\"><layer type=\"EmptySquare\"/><layer type=\"UndestrBlock\"/></square>"
            + "<square at=\"3 1\"><layer type=\"EmptySquare\"/><layer type=\"UndestrBlock\"/></square>",
        2)]
    [InlineData("around holes", "<hole at=\"2 0\"/><hole at=\"7 5\"/><hole at=\"0 7\"/>", 3)]
    [InlineData("through a gate", "<square at=\"0 3\" jumpsTo=\"6 5\"/><square at=\"6 4\" jumpsTo=\"0 4\"/>", 0)]
    [InlineData("from the left", "*", 0)]
    public void Pieces_fall_past_obstacles_and_fill_the_whole_board(string _, string squaresXml, int closedSquareCount)
    {
        if (squaresXml == "*")
        {
            // Attribute arguments must be constants, so "*" stands for a level that is built here.
            // In it, pieces fall to the right and enter only in column 0.
            squaresXml = string.Concat(
                Enumerable.Range(0, 64).Select(
                    i => $"<square at=\"{i % 8} {i / 8}\" falls=\"1 0\" enter=\"{(i % 8 == 0 ? "true" : "false")}\"/>"));
        }
        using var board = new MatchThreeTestBoard(
            PlacePieces(BoardWithoutMatches, 'e', "3,2 4,3 5,3 2,3"), $"<level><field>{squaresXml}</field></level>");
        // Every square that is not closed must hold a piece, before the swap as well as after it.
        Assert.Equal(64 - closedSquareCount, MatchThreeTestBoard.Manager.field!.GetItems().Count);
        board.Swap(3, 2, 3, 3);
        // The four "e" also sweep a column, which gives at most 4 + 8 - 1 = 11 pieces. Obstacles
        // can make it fewer, so a range is checked.
        Assert.InRange(board.RemovedGroups[0], 4, 11);
        Assert.Equal(64 - closedSquareCount, MatchThreeTestBoard.Manager.field!.GetItems().Count);
    }

    [Fact]
    public void Match_removes_the_wire_around_a_piece_but_not_the_piece()
    {
        const string Squares =
            "<square at=\"1 3\"><layer type=\"EmptySquare\"/><layer type=\"SugarSquare\"/></square>"
            + "<square at=\"0 3\"><layer type=\"EmptySquare\"/><layer type=\"WireBlock\"/></square>";
        using var board = new MatchThreeTestBoard(
            PlacePieces(BoardWithoutMatches, 'e', "2,2 0,3 1,3"), $"<level><field>{Squares}</field></level>");
        var (wired, sugared) = (MatchThreeTestBoard.Manager.field!.GetSquare(0, 3)!, MatchThreeTestBoard.Manager.field!.GetSquare(1, 3)!);
        // The piece itself is kept, not just its colour, so that the end of the test can recognise
        // it among the pieces on the board.
        var held = wired.Item;
        board.Swap(2, 2, 2, 3);
        // The match covers both squares, and each loses its upper layer.
        Assert.Equal((SquareTypes.EmptySquare, SquareTypes.EmptySquare), (wired.type, sugared.type));
        Assert.Contains(held, MatchThreeTestBoard.Manager.field!.GetItems());
    }

    [Theory]
    [InlineData("VERTICAL_STRIPED", "HORIZONTAL_STRIPED", 15)]
    [InlineData("VERTICAL_STRIPED", "PACKAGE", 39)]
    [InlineData("PACKAGE", "PACKAGE", 12)]
    [InlineData("MARMALADE", "MARMALADE", 8)]
    [InlineData("MARMALADE", "HORIZONTAL_STRIPED", 4)]
    [InlineData("MULTICOLOR", "PACKAGE", 10)]
    [InlineData("MULTICOLOR", "VERTICAL_STRIPED", 10)]
    [InlineData("MULTICOLOR", "MARMALADE", 10)]
    public void Special_pieces_combine_their_effects_when_they_are_swapped(string first, string second, int minRemoved)
    {
        var pieces = $"<square at=\"3 4\"><piece type=\"{first}\"/></square><square at=\"4 4\"><piece type=\"{second}\"/></square>";
        using var board = new MatchThreeTestBoard(
            PlacePieces(BoardWithoutMatches, '.', "3,4 4,4"), $"<level><field>{pieces}</field></level>");
        var before = MatchThreeTestBoard.Manager.field!.GetItems();
        board.Swap(3, 4, 4, 4);
        var after = MatchThreeTestBoard.Manager.field!.GetItems();
        Assert.Equal(64, after.Count);
        // Compares the pieces square by square, so pieces that have fallen to another square count
        // as changed too. This is why each case gives only a minimum. Both lists must be full, or
        // the pairs would not belong to the same squares.
        Assert.InRange(before.Zip(after).Count(pair => pair.First != pair.Second), minRemoved, 64);
    }

    /// <summary>Checks that the server calculates the same result for a swap.</summary>
    /// <param name="before">The board before the swap.</param>
    private static void AssertServerAgrees(MatchThreeTestBoard board, string before, (int X, int Y) from, (int X, int Y) to)
    {
        var rows = before.Split(' ');
        var colors = new int[8, 8];
        // Turns "a" into 0, "e" into 4 and "*" into 11, with the column as the first index. The
        // board may contain only letters and "*", because other characters have no colour number.
        for (var i = 0; i < 64; i++) colors[i % 8, i / 8] = rows[i / 8][i % 8] is not '*' and var letter ? letter - 'a' : 11;
        // The server starts from the same seed as the client's board, so that the same new pieces
        // fall in on both sides.
        var cascade = new Server.MatchThreeBoard(colors).SimulateSwap(from, to, MatchThreeTestBoard.FirstSeed);
        // Each strike of the server must correspond to one removed group on the client, so the
        // chain of matches has the same length.
        Assert.Equal(board.RemovedGroups.Count, cascade.Strikes.Count);
        var still = new Server.MatchThreeBoard(cascade.Colors);
        // Skip boards without a possible move, because the client has already given their pieces new colours.
        if (still.FindMoves().Count > 0)
        {
            Assert.Equal(
                board.GetRows(),
                string.Join(
                    ' ',
                    still.ToRows().Select(
                        row => string.Concat(row.Items.Select(item => item.Color == 11 ? '*' : (char)('a' + item.Color))))));
        }
    }

    /// <summary>
    /// Returns the board with one letter put at each "column,row" position. A row takes nine
    /// characters, so "3,2" is at 2 * 9 + 3 = 21. Both numbers must be single digits, and a later
    /// call overwrites the pieces of an earlier one.
    /// </summary>
    private static string PlacePieces(string board, char letter, string positions)
    {
        var letters = board.ToCharArray();
        foreach (var position in positions.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            letters[(position[2] - '0') * 9 + position[0] - '0'] = letter;
        return new string(letters);
    }
}
