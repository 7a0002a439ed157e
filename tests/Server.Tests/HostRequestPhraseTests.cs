/*
 * Runs the sample requests through FindRequest with the same three strings, and passes when no
 * sentence yields a different wish.
 */
namespace Server.Tests;

public sealed class HostRequestPhraseTests
{
    [Fact]
    public void Contest_host_understands_all_sample_requests() => Assert.Empty(
        from phrase in HostRequestPhrases.All
        from said in phrase.Examples
        let heard = HostRequestPhrases.FindRequest(said, ["摘苹", "鬼抓", "明星"]).Wish
        where heard != phrase.Wish
        select $"{said}: {phrase.Wish}, not {heard}");
}
