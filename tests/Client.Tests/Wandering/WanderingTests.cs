namespace Client.Tests.Wandering;

public sealed class WanderingTests
{
    /// <summary>In a game, in another scene, and in the park. Longer walks are taken by hand, see the README.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Whoever_presses_whatever_they_see_is_free_in_the_end(int seed) => Assert.Null(RandomWalk.Take(seed, count: 3, seconds: 40));

    [Fact]
    public void Ten_loud_friends_meet_no_limit_and_lose_no_word() => Assert.Empty(LoudParty.Spend(seed: 1, minutes: 1.5));
}
