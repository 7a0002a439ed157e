/*
 * Plays artificial tones into a recording buffer and checks which texts the recogniser reports.
 * Each test has its own temporary folder, recogniser and queue of texts, as xUnit creates a new
 * instance per test. TinyModel writes the model file, StartRecording connects a microphone and a
 * buffer to the bridge, PlayTone feeds sound in, and WaitForRecognizedText takes the results in
 * the order of their arrival. The model must be written before the bridge is initialised. Two
 * further tests cover the sound buffer alone and damaged model files.
 */
using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using Client;
using Platform;

namespace Speech.Tests;

/// <summary>Tests speech recognition from the microphone to the text, with a small model that hears tones as phrases.</summary>
public sealed class SpeechTests : IDisposable
{
    private static readonly string[] Phrases = ["过来", "坐下", "转圈", "握手", "倒立", "翻跟头"];
    private static readonly TimeSpan Timeout = TimeSpan.FromSeconds(60);

    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("speech-");
    /// <summary>
    /// Single phrases and the whole text of a recording end up in the same queue, so the tests also
    /// check their order. The whole text is marked with a leading "=".
    /// </summary>
    private readonly BlockingCollection<string> texts = [];
    private readonly SpeechRecogniser recogniser;

    public SpeechTests() => recogniser = new SpeechRecogniser(folder.FullName, null);

    private string ModelPath => Path.Combine(folder.FullName, "mine.bin");

    public void Dispose()
    {
        // The recogniser works with the folder, so it has to be gone before the folder is deleted.
        recogniser.Dispose();
        folder.Delete(recursive: true);
    }

    [Fact]
    public void Speech_is_recognized_phrase_by_phrase_and_as_a_whole()
    {
        TinyModel.Write(ModelPath, Phrases);
        Assert.Equal(AsrState.Ready, recogniser.State);
        // This list names only one phrase, yet another one is expected below, so it must not limit
        // what can be heard.
        recogniser.Phrases = ["坐下"];
        var bridge = new AsrToAndroid(recogniser);
        bridge.Init("", "", "", 0);

        StartRecording(bridge, out var microphone, out var stopRecording);
        PlayTone(microphone, 0, 0.5);
        PlayTone(microphone, TinyModel.Tones[1], 0.6);
        PlayTone(microphone, 0, 1);
        Assert.Equal("坐下", WaitForRecognizedText());
        // This tone is too short to count as a phrase.
        PlayTone(microphone, TinyModel.Tones[2], 0.1);
        PlayTone(microphone, 0, 1);
        PlayTone(microphone, TinyModel.Tones[5], 0.6);
        stopRecording();
        Assert.Equal("翻跟头", WaitForRecognizedText());
        Assert.Equal("=坐下翻跟头", WaitForRecognizedText());

        // The next recording must not contain the phrases of the last one.
        StartRecording(bridge, out microphone, out stopRecording);
        PlayTone(microphone, 0, 1);
        stopRecording();
        Assert.Equal("=", WaitForRecognizedText());
        bridge.Clear();
    }

    /// <summary>No sound is lost until the buffer is full. Then the oldest sound is dropped.</summary>
    [Theory]
    [InlineData(320, 10)]
    [InlineData(960, 10)]
    [InlineData(960, 400)]
    public void Recorded_sound_is_kept_until_it_is_read(int frameLength, int frames)
    {
        var buffer = new PcmDataBuffer();
        var written = new List<short>();
        for (var i = 0; i < frames; i++)
        {
            // The cast wraps around after 32767, so long recordings repeat their values every
            // 65536 samples.
            var frame = Enumerable.Range(i * frameLength, frameLength).Select(value => (short)value).ToArray();
            written.AddRange(frame);
            buffer.write(MemoryMarshal.AsBytes(frame.AsSpan()));
        }
        // Reading starts only after the end, so the loop below drains what was kept and then gets
        // null.
        buffer.Quit();
        // Sound that comes after the end must be ignored. If it were kept, an extra zero would
        // follow the last sample and the final comparison would fail.
        buffer.write(new byte[2]);
        var read = new List<short>();
        while (buffer.read() is { } block) read.AddRange(block);
        // A short recording must come back whole. Of a long one, up to one block less than the
        // full queue may remain.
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
    public void Damaged_speech_model_counts_as_missing(int length)
    {
        TinyModel.Write(ModelPath, Phrases);
        // The lengths cut the file at different depths: 20 bytes end within the header, 3,000
        // within the frequency bands and 100,000 within the first table of weights. A length of -1
        // removes just the last byte.
        using (var file = File.OpenWrite(ModelPath)) file.SetLength(length < 0 ? file.Length + length : length);
        Assert.Equal(AsrState.NoModel, recogniser.State);
        File.WriteAllText(ModelPath, "<html>404</html>");
        Assert.Equal(AsrState.NoModel, recogniser.State);
        // A new download replaces the damaged model.
        TinyModel.Write(ModelPath, Phrases);
        Assert.Equal(AsrState.Ready, recogniser.State);
    }

    [Fact]
    public void Speech_recognition_hears_nothing_when_the_end_of_its_model_is_missing()
    {
        TinyModel.Write(ModelPath, Phrases);
        // Cut off the model's last table of weights, which consists of a header, a length, a name and 16 numbers.
        using (var file = File.OpenWrite(ModelPath)) file.SetLength(file.Length - 12 - 4 - "decoder.blocks.0.mlp.2.bias".Length - 64);
        // The file now ends exactly between two tables, so the state still says ready. The loss
        // shows only once the model has been used.
        Assert.Equal(AsrState.Ready, recogniser.State);
        var bridge = new AsrToAndroid(recogniser);
        bridge.Init("", "", "", 0);
        StartRecording(bridge, out var microphone, out var stopRecording);
        PlayTone(microphone, TinyModel.Tones[0], 1);
        stopRecording();
        // Even a failed recognition must report an empty whole text, so that the caller is not
        // left waiting.
        Assert.Equal("=", WaitForRecognizedText());
        Assert.Equal(AsrState.NoModel, recogniser.State);
        bridge.Clear();
    }

    private static void PlayTone(RTCAudioFrameCallback microphone, double frequency, double seconds)
    {
        var frame = new short[IVoiceDevice.FrameLength];
        // A frame counts as a fiftieth of a second, so 0.6 seconds make 30 frames and 0.1 seconds
        // make 5.
        for (var i = 0; i < seconds * 50; i++)
        {
            // Counting samples across frames keeps the wave free of jumps at frame borders. A
            // frequency of 0 gives silence.
            for (var j = 0; j < frame.Length; j++)
                frame[j] = (short)(11000 * Math.Sin((i * frame.Length + j) * frequency * Math.Tau / IVoiceDevice.Rate));
            microphone.onCapturedRawAudioFrame(frame);
        }
    }

    private void StartRecording(AsrToAndroid bridge, out RTCAudioFrameCallback microphone, out Action stopRecording)
    {
        var buffer = new PcmDataBuffer();
        microphone = new RTCAudioFrameCallback(buffer);
        bridge.RequestStart(null, texts.Add, text => texts.Add("=" + text), buffer, false, false);
        stopRecording = () =>
        {
            buffer.Quit();
            bridge.RequestStop(false);
        };
    }

    /// <summary>
    /// A missing result becomes an ordinary text after the timeout, so the assertion fails with a
    /// readable message instead of hanging.
    /// </summary>
    private string WaitForRecognizedText() => texts.TryTake(out var text, Timeout) ? text : "nothing";
}
