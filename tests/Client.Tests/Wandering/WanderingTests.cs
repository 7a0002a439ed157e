namespace Client.Tests.Wandering;

public sealed class WanderingTests
{
    /// <summary>
    /// These three seeds begin in a mini-game, in another scene, and in the park. For longer simulations, see docs/testing.md.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Whoever_presses_whatever_they_see_is_free_in_the_end(int seed) => Assert.Null(RandomWalk.Take(seed, count: 3, seconds: 40));

    /// <summary>These are only examples. For all other activities and requests, see docs/testing.md.</summary>
    [Theory]
    [InlineData("Tboat", "room.boat.gotobasestate")]
    [InlineData("TwishTree", "room.facility.start")]
    [InlineData("a game of Qualifying", "denies house.game.exit")]
    public void Nobody_is_held_by_who_says_one_thing_without_end(string place, string deed) =>
        Assert.Equal(0, Meeting.TakeAll(place, deed));

    [Fact]
    public void Ten_loud_friends_meet_no_limit_and_lose_no_word() => Assert.Empty(BusyPlayers.Spend(seed: 1, minutes: 1.5));
}
