using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using Client;
using Platform;

namespace Speech.Tests;

/// <summary>Tests speech recognition from the microphone to the text, with a small model that hears tones as phrases.</summary>
public sealed class SpeechTests : IDisposable
{
    private static readonly string[] Phrases = ["过来", "坐下", "转圈", "握手", "倒立", "翻跟头"];
    private static readonly TimeSpan Long = TimeSpan.FromSeconds(60);

    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("speech-");
    private readonly BlockingCollection<string> heard = [];
    private readonly SpeechRecogniser recogniser;

    public SpeechTests() => recogniser = new SpeechRecogniser(folder.FullName, null);

    private string Model => Path.Combine(folder.FullName, "mine.bin");

    public void Dispose()
    {
        recogniser.Dispose();
        folder.Delete(recursive: true);
    }

    [Fact]
    public void What_is_said_is_heard_phrase_by_phrase_and_as_a_whole()
    {
        TinyModel.Write(Model, Phrases);
        Assert.Equal(AsrState.Ready, recogniser.State);
        recogniser.Phrases = ["坐下"];
        var bridge = new AsrToAndroid(recogniser);
        bridge.Init("", "", "", 0);

        Start(bridge, out var speaks, out var end);
        Say(speaks, 0, 0.5);
        Say(speaks, TinyModel.Tones[1], 0.6);
        Say(speaks, 0, 1);
        Assert.Equal("坐下", Next());
        // This tone is too short to count as a phrase.
        Say(speaks, TinyModel.Tones[2], 0.1);
        Say(speaks, 0, 1);
        Say(speaks, TinyModel.Tones[5], 0.6);
        end();
        Assert.Equal("翻跟头", Next());
        Assert.Equal("=坐下翻跟头", Next());

        // The next recording must not contain the phrases of the last one.
        Start(bridge, out speaks, out end);
        Say(speaks, 0, 1);
        end();
        Assert.Equal("=", Next());
        bridge.Clear();
    }

    /// <summary>No sound is lost if frames and blocks differ in length. Only a reader who is very slow misses the oldest sound.</summary>
    [Theory]
    [InlineData(320, 10)]
    [InlineData(960, 10)]
    [InlineData(960, 400)]
    public void Sound_waits_for_its_reader(int frameLength, int frames)
    {
        var buffer = new PcmDataBuffer();
        var written = new List<short>();
        for (var i = 0; i < frames; i++)
        {
            var frame = Enumerable.Range(i * frameLength, frameLength).Select(value => (short)value).ToArray();
            written.AddRange(frame);
            buffer.write(MemoryMarshal.AsBytes(frame.AsSpan()));
        }
        buffer.Quit();
        buffer.write(new byte[2]);
        var read = new List<short>();
        while (buffer.read() is { } block) read.AddRange(block);
        Assert.InRange(
            read.Count, Math.Min(written.Count, (PcmDataBuffer.QueueMax - 1) * PcmDataBuffer.ShortLen),
            PcmDataBuffer.QueueMax * PcmDataBuffer.ShortLen);
        Assert.Equal(written.TakeLast(read.Count), read);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    [InlineData(3_000)]
    [InlineData(100_000)]
    [InlineData(-1)]
    public void A_damaged_model_is_none(int length)
    {
        TinyModel.Write(Model, Phrases);
        using (var file = File.OpenWrite(Model)) file.SetLength(length < 0 ? file.Length + length : length);
        Assert.Equal(AsrState.NoModel, recogniser.State);
        File.WriteAllText(Model, "<html>404</html>");
        Assert.Equal(AsrState.NoModel, recogniser.State);
        // A new download replaces the damaged model.
        TinyModel.Write(Model, Phrases);
        Assert.Equal(AsrState.Ready, recogniser.State);
    }

    [Fact]
    public void A_model_that_lacks_its_end_is_refused_by_the_library_and_speech_goes_on_without()
    {
        TinyModel.Write(Model, Phrases);
        // Cut off the last table of weights. It has a header of 12 bytes, one dimension, a name and 16 numbers.
        using (var file = File.OpenWrite(Model)) file.SetLength(file.Length - 12 - 4 - "decoder.blocks.0.mlp.2.bias".Length - 64);
        Assert.Equal(AsrState.Ready, recogniser.State);
        var bridge = new AsrToAndroid(recogniser);
        bridge.Init("", "", "", 0);
        Start(bridge, out var speaks, out var end);
        Say(speaks, TinyModel.Tones[0], 1);
        end();
        Assert.Equal("=", Next());
        Assert.Equal(AsrState.NoModel, recogniser.State);
        bridge.Clear();
    }

    private static void Say(RTCAudioFrameCallback microphone, double tone, double seconds)
    {
        var frame = new short[IVoiceDevice.FrameLength];
        for (var i = 0; i < seconds * 50; i++)
        {
            for (var j = 0; j < frame.Length; j++)
                frame[j] = (short)(11000 * Math.Sin((i * frame.Length + j) * tone * Math.Tau / IVoiceDevice.Rate));
            microphone.onCapturedRawAudioFrame(frame);
        }
    }

    private void Start(AsrToAndroid bridge, out RTCAudioFrameCallback microphone, out Action end)
    {
        var buffer = new PcmDataBuffer();
        microphone = new RTCAudioFrameCallback(buffer);
        bridge.RequestStart(null, heard.Add, text => heard.Add("=" + text), buffer, false, false);
        end = () =>
        {
            buffer.Quit();
            bridge.RequestStop(false);
        };
    }

    private string Next() => heard.TryTake(out var text, Long) ? text : "nothing";
}
