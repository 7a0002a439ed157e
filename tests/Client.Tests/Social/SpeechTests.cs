/*
 * Takes typed text as speech: what is entered in the UISpeech window reaches the callbacks given
 * to StartAsr, phrase by phrase and then as a whole.
 */
namespace Client.Tests.Social;

public sealed class SpeechTests
{
    [Fact]
    public void What_is_typed_counts_as_said_for_the_one_who_listens()
    {
        using var client = new TestClient();
        var heard = new List<string>();
        AsrManager.Instance.StartAsr(null, phrase => heard.Add($"phrase {phrase}"), all => heard.Add($"all {all}"));
        AsrManager.Instance.StartAsr(null, _ => heard.Add("another"), null);
        client.Run(0.1);
        var window = client.World.FindAll<UISpeech>().Single();
        window.input.Value = "坐下";
        window.OnClickSay();
        window.input.Value = "好狗";
        // "好狗" was never sent with a click, yet stopping still adds it.
        AsrManager.Instance.StopAsr();
        client.Run(0.1);
        Assert.Equal(["phrase 坐下", "all 坐下好狗"], heard);
        Assert.Empty(client.World.FindAll<UISpeech>());
    }
}
