using DefProto;

namespace Server.Tests;

public class RelationshipTests
{
    /// <summary>Each letter stands for a player.</summary>
    /// <param name="together">Pairs of players who know each other. The later pairs are closer.</param>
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
        test.Park.Invoke(() =>
        {
            var relationships = test.Park.Get<Relationships>();
            foreach (var (number, pair) in together.Split(',', StringSplitOptions.RemoveEmptyEntries).Index())
                relationships.Strengthen(
                    players[pair[1]].Uid, players[pair[0]].Uid, number < 2 ? Relationship.Played : Relationship.Invited);

            var divided = relationships.DivideIntoGroups(players.Values, groups)
                .Select(group => string.Concat(group.Select(player => player.Name).Order())).Order();
            Assert.Equal(expected, string.Join(' ', divided));
        });
    }

    /// <summary>One player has invited the other, who has accepted.</summary>
    [Theory]
    [InlineData("they play", Relationship.Invited)]
    [InlineData("somebody else leaves", Relationship.Invited)]
    [InlineData("one blocks the other", Relationship.None)]
    public void Two_who_have_come_together_belong_together(string then, Relationship expected)
    {
        using var test = new TestServer();
        var (anna, other) = (test.Connect(), test.Connect());
        var (one, two) = (test.Park.Find(anna.Enter("anna").User.Uid)!, test.Park.Find(test.Connect().Enter("ben").User.Uid)!);
        other.Enter("carl");
        test.Park.Invoke(() => test.Park.Get<Relationships>().Strengthen(one.Uid, two.Uid, Relationship.Invited));
        if (then == "they play") test.Park.Invoke(() => test.Park.Get<Relationships>().Strengthen(one.Uid, two.Uid, Relationship.Played));
        else if (then == "somebody else leaves") other.Ask<SCLogin>("login.user.logout", new CSLogout());
        else anna.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = two.Uid });
        Assert.Equal(expected, test.Park.Get<Relationships>().GetRelationship(two, one));
    }
}
