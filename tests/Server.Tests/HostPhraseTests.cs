/*
 * Collects the sample sentences whose understood wish differs from the expected one; the test
 * passes when that list is empty.
 */
namespace Server.Tests;

public sealed class HostPhraseTests
{
    [Fact]
    public void The_host_understands_what_players_want() => Assert.Empty(
        from phrase in HostPhrases.All
        from said in phrase.Said
        let heard = HostPhrases.Understand(said, ["摘苹", "鬼抓", "明星"]).Wish
        where heard != phrase.Wish
        select $"{said}: {phrase.Wish}, not {heard}");
}
