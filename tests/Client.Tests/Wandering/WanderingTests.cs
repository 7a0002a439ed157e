namespace Client.Tests.Wandering;

public sealed class WanderingTests
{
    /// <summary>The players start in a mini-game, in another scene or in the park, depending on the seed.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Player_is_not_stuck_after_pressing_random_buttons_and_keys(int seed) =>
        Assert.Null(RandomWalk.FindProblem(seed, playerCount: 3, seconds: 40));

    /// <summary>To test all other activities and requests, see docs/testing.md.</summary>
    [Theory]
    [InlineData("Tboat", "room.boat.gotobasestate")]
    [InlineData("TwishTree", "room.facility.start")]
    [InlineData("a game of Qualifying", "denies house.game.exit")]
    public void Player_can_leave_or_play_on_while_a_friend_keeps_sending_the_same_request(string place, string habit) =>
        Assert.Equal(0, Meeting.CountProblems(place, habit));

    [Fact]
    public void Ten_very_active_friends_reach_no_rate_limit_and_lose_no_messages() =>
        Assert.Empty(BusyPlayers.FindProblems(seed: 1, minutes: 1.5));
}
