/*
 * Checks which pieces a swap on the matching board removes and what it leaves. A board is written
 * as eight rows of eight letters with spaces between them, and Put changes single places in it.
 * Each test makes one swap on a ToyBoard, then reads the board back and compares the first entry
 * of Gone with the expected number of pieces.
 */
using Mellowfig.Scripts;

namespace Client.Tests.MiniGames;

public sealed class ToyBoardTests
{
    /// <summary>Nothing on it matches, and no move would change that.</summary>
    private const string Dull = "abcdabcd cdabcdab abcdabcd cdabcdab abcdabcd cdabcdab abcdabcd cdabcdab";

    [Fact]
    public void A_swap_that_matches_nothing_goes_back()
    {
        using var board = new ToyBoard(Dull);
        board.Swap(2, 3, 3, 3);
        Assert.Equal(Dull, board.Read());
        Assert.Empty(board.Gone);
    }

    // One more piece moves to column 2, row 3, into what the others make with it.
    [Theory]
    [InlineData("three in a row", "2,2", "0,3 1,3", 3, false)]
    [InlineData("four in a row sweep the column", "2,2", "0,3 1,3 3,3", 11, false)]
    [InlineData("four in a column sweep the row", "1,3", "2,1 2,2 2,4", 11, false)]
    [InlineData("five in a row leave a piece of all colours", "2,2", "0,3 1,3 3,3 4,3", 5, true)]
    [InlineData("a corner takes all around it", "2,2", "0,3 1,3 2,4 2,5", 13, false)]
    [InlineData("a cross takes all around it", "2,2", "1,3 3,3 2,4 2,5", 13, false)]
    public void What_goes_hangs_on_the_shape(string _, string mover, string others, int gone, bool leavesSpecial)
    {
        using var board = new ToyBoard(Put(Dull, 'e', $"{mover} {others}"));
        board.Swap(mover[0] - '0', mover[2] - '0', 2, 3);
        // Four in a row also take column 2, and one piece belongs to both: 4 + 8 - 1 = 11.
        Assert.Equal(gone, board.Gone[0]);
        Assert.Equal(leavesSpecial, board.Read().Contains('*'));
        // An underscore would be an empty place, so the board must have been filled again.
        Assert.DoesNotContain('_', board.Read());
        Assert.Equal(0, ToyBoard.Manager.GetCombineCount());
        Assert.NotEmpty(AI.Instance!.FindMove());
    }

    [Fact]
    public void A_piece_of_all_colours_takes_a_colour_and_two_take_everything()
    {
        using var one = new ToyBoard(Put(Dull, '*', "4,4"));
        // The neighbour at column 5, row 4 is a b. Each of the eight rows has two, so 16 go.
        one.Swap(4, 4, 5, 4);
        // It met one of these.
        Assert.Equal(Dull.Count(letter => letter == 'b'), one.Gone[0]);

        using var two = new ToyBoard(Put(Dull, '*', "4,4 5,4"));
        two.Swap(4, 4, 5, 4);
        Assert.Equal(63, two.Gone[0]);
        Assert.DoesNotContain('_', two.Read());
    }

    private static string Put(string board, char letter, string places)
    {
        var letters = board.ToCharArray();
        // A row takes nine characters, eight letters and a space, so "2,3" becomes 3 * 9 + 2 = 29.
        // Column and row must be single digits.
        foreach (var place in places.Split(' ', StringSplitOptions.RemoveEmptyEntries)) letters[(place[2] - '0') * 9 + place[0] - '0'] = letter;
        return new string(letters);
    }
}
