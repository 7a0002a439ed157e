/*
 * Checks how the park keeps relationships between players and uses them to divide players into
 * groups. Each test starts its own server, logs players in and sets relationships through
 * Park.Invoke, then compares the groups or the relationship that results.
 */
using DefProto;

namespace Server.Tests;

public class RelationshipTests
{
    /// <summary>Each letter stands for a player.</summary>
    /// <param name="pairs">Pairs of players who know each other: the first two from a game, the others from an invitation.</param>
    [Theory]
    [InlineData("abcd", "ac,bd", 2, "ac bd")]
    [InlineData("abcdefg", "ag,bg,cf,df", 2, "abeg cdf")]
    [InlineData("abcd", "ab,cd,bc", 2, "ad bc")]
    [InlineData("abcdef", "ab,cd,ef", 2, "abe cdf")]
    [InlineData("abcdefg", "ab,cd,ef,fg", 2, "abcd efg")]
    [InlineData("abcdefghi", "ab,cd,ef,gh,hi", 2, "abghi cdef")]
    [InlineData("abc", "", 1, "abc")]
    public void Players_who_know_each_other_are_put_into_the_same_group_when_possible(
        string letters, string pairs, int groupCount, string expected)
    {
        using var test = new TestServer();
        var players = letters.ToDictionary(letter => letter, letter => test.Park.Find(test.Connect().LogIn($"{letter}").User.Uid)!);
        test.Park.Invoke(() =>
        {
            var relationships = test.Park.Get<Relationships>();
            // An empty text gives no pairs, since empty entries are removed; otherwise, reading
            // two letters from it would throw. In "ab,cd,bc", ab and cd have played and bc is an
            // invitation, and the expected "ad bc" shows that the invitation counts for more.
            foreach (var (number, pair) in pairs.Split(',', StringSplitOptions.RemoveEmptyEntries).Index())
                relationships.StrengthenRelationship(
                    players[pair[1]].Uid, players[pair[0]].Uid, number < 2 ? Relationship.Played : Relationship.Invited);

            // Sorts the names in each group and then the groups, so the order in which they are
            // returned doesn't matter.
            var divided = relationships.DivideIntoGroups(players.Values, groupCount)
                .Select(group => string.Concat(group.Select(player => player.Name).Order())).Order();
            Assert.Equal(expected, string.Join(' ', divided));
        });
    }

    [Theory]
    [InlineData("they play", Relationship.Invited)]
    [InlineData("somebody else leaves", Relationship.Invited)]
    [InlineData("one blocks the other", Relationship.None)]
    public void Relationship_of_inviter_and_invitee_ends_only_when_one_blocks_the_other(string nextEvent, Relationship expected)
    {
        using var test = new TestServer();
        var (anna, other) = (test.Connect(), test.Connect());
        var (inviter, invitee) = (test.Park.Find(anna.LogIn("anna").User.Uid)!, test.Park.Find(test.Connect().LogIn("ben").User.Uid)!);
        other.LogIn("carl");
        test.Park.Invoke(() => test.Park.Get<Relationships>().StrengthenRelationship(inviter.Uid, invitee.Uid, Relationship.Invited));
        // Playing together after the invitation must not replace Invited by Played. A text other
        // than the first two makes Anna block the invitee.
        if (nextEvent == "they play")
            test.Park.Invoke(() => test.Park.Get<Relationships>().StrengthenRelationship(inviter.Uid, invitee.Uid, Relationship.Played));
        else if (nextEvent == "somebody else leaves") other.SendRequest<SCLogin>("login.user.logout", new CSLogout());
        else anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = invitee.Uid });
        // Asks with the two players swapped, so the relationship has to hold in both directions.
        Assert.Equal(expected, test.Park.Get<Relationships>().GetRelationship(invitee, inviter));
    }
}
