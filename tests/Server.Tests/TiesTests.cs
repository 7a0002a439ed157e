/*
 * Checks how Ties.Divide splits players into groups, using letters as names so that a whole case
 * fits on one line. Each letter becomes a connected player, the pairs are joined inside Park.Do,
 * and the groups are compared as sorted strings.
 */
namespace Server.Tests;

public class TiesTests
{
    /// <summary>Players are letters; two of them are a tie, and the later ones are closer.</summary>
    [Theory]
    [InlineData("abcd", "ac,bd", 2, "ac bd")]
    [InlineData("abcdefg", "ag,bg,cf,df", 2, "abeg cdf")]
    [InlineData("abcd", "ab,cd,bc", 2, "ad bc")]
    [InlineData("abcdef", "ab,cd,ef", 2, "abe cdf")]
    [InlineData("abcdefg", "ab,cd,ef,fg", 2, "abcd efg")]
    [InlineData("abcdefghi", "ab,cd,ef,gh,hi", 2, "abghi cdef")]
    [InlineData("abc", "", 1, "abc")]
    public void Those_who_belong_together_stay_together_where_they_fit_in(string who, string together, int groups, string expected)
    {
        using var test = new TestServer();
        var players = who.ToDictionary(letter => letter, letter => test.Park.Find(test.Connect().Enter($"{letter}").User.Uid)!);
        test.Park.Do(() =>
        {
            var ties = test.Park.Get<Ties>();
            // The first two pairs become Played and later ones Called. In "ab,cd,bc", bc is Called
            // and wins over both earlier pairs, which leaves a with d.
            foreach (var (number, pair) in together.Split(',', StringSplitOptions.RemoveEmptyEntries).Index())
                ties.Join(players[pair[1]].Uid, players[pair[0]].Uid, number < 2 ? Tie.Played : Tie.Called);

            var divided = ties.Divide(players.Values, groups)
                .Select(group => string.Concat(group.Select(player => player.Name).Order())).Order();
            Assert.Equal(expected, string.Join(' ', divided));
        });
    }
}
