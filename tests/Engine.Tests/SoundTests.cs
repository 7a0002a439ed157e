/*
 * Checks sound from the clip to the sound card: reading and rendering clips, the playing time of
 * sources, and mixing. World frames move the sources on, UpdateSounds passes their state to the
 * mixer, and Mix fills a buffer in which left and right samples alternate. Tests must keep this
 * order, or the mixer works with old state. Most mixing tests use constant clips, so that a single
 * sample shows the total volume.
 */
using System.Numerics;

namespace Engine.Tests;

public class SoundTests
{
    /// <summary>
    /// One sample lasts a millisecond, so sample counts can be read as times.
    /// </summary>
    private const int Rate = 1000;

    /// <summary>An MP3 file in Base64, with a 500 Hz tone that lasts a fifth of a second.</summary>
    private const string Mp3 =
        "//M4xAAVKIakH1gYADG25KH/f9/3/f9/43G5fGIYdhrDDF2OIz8AjOUjgwzAQUZZDkYjFILcDAwMWD7xACAYy5/lHTnT5zl/OdPu6fdlATB98PggcqAYP6QQ"
        + "dp93Lg+D4PoBCCAQCgUDgAAc//M4xAoX2Zq0X5SgAKFBeGNhNvhcKBCbCMuEZYH2AgKAQ+EGcMGcMcoXMLmJn/HNHNJoixFv/IaOaOaTRFiLf/mJdJkyLxeM"
        + "f/8ul0yLxeRLpdS/4NCUJA0JQl/+DQlCQdK1///6z7MzV6KA//M4xAkXSHo0Ad94AAGGABhgD4BIYB2A0GArgFZgVAGSYJwE7mH3CXZh4Em+bEYRxmQMCj5h"
        + "DwFaYCkAzGB9gbhgLoAYAQAswDQAnDAAUR4AROZ3/1P//9T///v/////9ap///CP7KDJBL////M4xAoHUgIkALgLwNX//1P//9///U///UN//+r/X/rqf//w"
        + "j+ygyQS//9X//1P//9///U///UN//+r/X/rq7//+cSAAAMhoCQAswDcBJMAVABDAFgHgwRgE+MCEAeTBDw1kx9MtJMiX+kzd//M4xEsHUgIkALgLwDgnVMBF"
        + "GDjFLgtoweoGmMCGA7TBEQKkwHsBtMANANAMAoALcBbQvuRP1f//U//////qf/////1n///q/1/66gk7SCAZqNRqNBqNRQAP9rjd5qe/A4xTnpACIML2VU5I"
        + "//M4xIwa0gIkAV+QAJU3pUDEYfCUiokYnLYH7QNLgDzABKKSEfCeSG/BCABRgWuB0IWVjhHUUieI38P3EJg5QVwZUR+Yl0pKNjv8a45wnQfiCi4yNoqpL/8i"
        + "QzBDiRIOTJWIITSKqS6P/+Wi//M4xH8lukLeX5mYAi5dK5OF4qF8ulcuF5i//lAdBwGA8DgEJVMQYNUDmEOOI7QLoCah4D5ABIMVQC3BqhDixF2AdgTx1gmQ"
        + "BSGiUQDsP1eNJDlFGgq1WxoKtVrLXD59Wz58+tmC9KgoLkE5//M4xEcUqNnsAc94AQUcCvBQXgz4T+/0UkxBTUUzLjEwMKqqqqqqqqqqqqqqqqqqqqqqqqqq"
        + "qqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqq";

    [Fact]
    public void Sound_plays_to_its_end_without_a_sound_card()
    {
        using var test = new TestWorld();
        var source = PlayClip(CreateConstantClip(0.5f));
        // The first frame only starts the sound, so five frames of 0.1 s bring it to 0.4 s, still
        // within its 0.5 s.
        test.RunFrames(5, 0.1);
        Assert.True(source.IsPlaying);
        source.Pause();
        // These frames pass while the sound is paused and must not count.
        test.RunFrames(5, 0.1);
        source.Resume();
        Assert.Equal(0.4f, source.Time, 0.001f);
        // 0.4 + 0.11 s is just past the end.
        test.RunFrames(1, 0.11);
        Assert.False(source.IsPlaying);

        source.IsLooping = true;
        source.Play();
        // Two seconds are four times the length of the clip, so only a looping sound still plays.
        test.RunFrames(20, 0.1);
        Assert.True(source.IsPlaying);
        source.Object.IsActive = false;
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Sounds_add_up_and_become_quieter_with_distance()
    {
        using var test = new TestWorld();
        var ears = new SceneObject("ears");
        test.World.Sounds.Listener = ears.Transform;
        var clip = CreateConstantClip(1);
        PlayClip(clip);
        PlayClip(clip).Volume = 0.5f;
        var far = PlayClip(clip);
        far.Range = 20;
        far.Transform.Position = new Vector3(0, 0, 15);
        var mixer = new SoundMixer(Rate);
        // The far source is 15 units away with a range of 20, which leaves 1 - 15/20 = a quarter
        // of 0.1. The other two give 0.1 and 0.05.
        Assert.Equal(0.1f + 0.05f + 0.025f, GetNextSample(test, mixer), 0.001f);
        // The far source is now exactly 20 units away and silent. The others have no range set and
        // stay at full volume although they are 25 units away.
        ears.Transform.Position = new Vector3(-20, 0, 15);
        // The new volume is expected only from the second buffer on, so the first is thrown away.
        GetNextSample(test, mixer);
        Assert.Equal(0.15f, GetNextSample(test, mixer), 0.001f);
    }

    [Fact]
    public void Very_loud_sound_is_not_distorted_when_it_is_turned_down()
    {
        using var test = new TestWorld();
        PlayClip(new SoundClip([.. Enumerable.Repeat(3f, Rate)], Rate, 1)).Volume = 0.1f;
        // Limiting the samples to 1 before applying the volume would give 0.1 instead of 0.3.
        Assert.Equal(0.3f, GetNextSample(test, new SoundMixer(Rate)), 0.001f);
    }

    [Fact]
    public void Short_sound_is_heard_completely_when_the_sound_card_is_late()
    {
        using var test = new TestWorld();
        // Rising values from 0.01 to 0.6 reveal any sample that is lost, repeated or out of order.
        var clip = new SoundClip([.. Enumerable.Range(1, 60).Select(i => i / 100f)], Rate, 1);
        var source = PlayClip(clip);
        var loop = PlayClip(CreateConstantClip(1));
        loop.IsLooping = true;
        loop.Volume = 0;
        var mixer = new SoundMixer(Rate);
        var heard = new List<float>();
        // Simulate a sound card that starts one frame late, and then reads slowly.
        for (var i = 0; i < 4; i++)
        {
            test.RunFrames(1, 0.05);
            mixer.UpdateSounds(test.World.Sounds);
            if (i == 0) continue;
            // 80 values are 40 stereo pairs or 0.04 s, less than the 0.05 s of a frame, so the
            // card falls further behind.
            var part = new float[80];
            mixer.Mix(part);
            heard.AddRange(part.Where((_, index) => index % 2 == 0));
        }
        // The source is already over in the world, but the mixer must still play the clip to its
        // end: three reads give 120 samples, 60 of the clip and 60 of silence.
        Assert.False(source.IsPlaying);
        Assert.Equal([.. clip.Samples, .. new float[60]], heard);

        // A loop at volume 0 has to keep running unheard, so that it can be turned up again.
        loop.Volume = 1;
        GetNextSample(test, mixer);
        Assert.Equal(0.1f, GetNextSample(test, mixer), 0.001f);
        loop.Stop();
        Assert.Equal(0, GetNextSample(test, mixer));
    }

    [Fact]
    public void Sounds_can_be_loaded_from_XML_and_from_recordings()
    {
        using var test = new TestWorld();
        var written = ReadSound(test, """
            <sound loud="-12">
              <tone from="500" length="0.1" count="2" every="0.3" release="0.001"/>
              <tune at="0.5" tempo="120" notes="A4 -:2 C5"/>
            </sound>
            """u8.ToArray());
        // At tempo 120 a beat lasts 0.5 s. The tune starts at 0.5 s with one beat of A4, rests for
        // two and ends with one beat of C5, so it ends at 0.5 + 4 * 0.5 = 2.5 s. The tones sound
        // from 0 to 0.1 s and from 0.3 to 0.4 s.
        Assert.Equal(2.5f, written.Length, 0.001f);
        Assert.Equal(
            [true, false, true, false, true, false, true],
            new[] { 0.05f, 0.2f, 0.35f, 0.45f, 0.7f, 1.5f, 2.2f }.Select(time => GetPeakAfter(written, time) > 0.2f));

        var recorded = ReadSound(test, CreateWaveFile([0, 0.5f, -0.5f, 0.25f], 32000));
        Assert.Equal(32000, recorded.Rate);
        Assert.All(recorded.Samples.Zip([0, 0.5f, -0.5f, 0.25f]), pair => Assert.Equal(pair.First, pair.Second, 0.0001f));

        var music = ReadSound(test, Convert.FromBase64String(Mp3));
        Assert.Equal((16000, 1), (music.Rate, music.Channels));
        Assert.InRange(music.Length, 0.2f, 0.3f);
        Assert.Equal(0.6f, GetPeakAfter(music, 0.1f), 0.1f);
        // A missing file gives null without an error, as the count of one error below also
        // confirms.
        Assert.Null(test.World.Assets.Find<SoundClip>("Assets/none.mp3"));
        // These bytes start like an MP3 frame but hold no sound.
        ReadSound(test, [0xFF, 0xFB, 0, 0, 1, 2, 3]);
        Assert.Single(test.TakeErrors());
    }

    [Theory]
    [InlineData("""<tone from="80" length="2"/>""", "")]
    [InlineData("""<tone from="3000" length="2"/><tone from="3100" length="1"/>""", "")]
    [InlineData("""<phrase name="up" notes="C4 E4+G4:2"/><tune tempo="240" hold="2" notes="up - up"/>""", "")]
    [InlineData("""<tune speed="8" notes="C4"/>""", "speed=\"8\": a tune has no such setting.")]
    [InlineData("""<tone wave="noise" from="900"/>""", "noise has no pitch")]
    [InlineData("""<tune notes="C4 H4"/>""", "\"H4\" is neither a note nor a phrase.")]
    public void Sound_from_XML_has_the_given_loudness_and_its_errors_are_reported(string lines, string error)
    {
        using var test = new TestWorld();
        var sound = ReadSound(test, System.Text.Encoding.UTF8.GetBytes($"""<sound loud="-20">{lines}</sound>"""));
        var samples = sound.RenderSamples(44100).Where((_, i) => i % 2 == 0).ToArray();
        // The loudness must also be right for sounds with an error in them, since the valid rest
        // is still played.
        Assert.Equal(-20, Loudness.MeasureLoudestPart(samples, 44100), 0.5f);
        // With no expected error, the disposal of the test world checks that there was none.
        if (error.Length > 0) Assert.Contains(error, Assert.Single(test.TakeErrors()));
    }

    [Fact]
    public void Looped_sound_has_no_gap_and_many_loud_sounds_are_not_clipped()
    {
        using var test = new TestWorld();
        // The tone outlasts the sound by 0.1 s, as long as its attack and release, so its fading
        // end has to overlap the start of the next round. The 0.5 s hold 50 whole waves of 100 Hz,
        // so the rounds join in phase.
        var hum = ReadSound(
            test, """<sound round="true" length="0.5"><tone from="100" length="0.6" attack="0.1" release="0.1"/></sound>"""u8.ToArray());
        hum.RenderSamples(44100);
        var source = PlayClip(hum);
        source.IsLooping = true;
        test.RunFrames(1, 0.01);
        var mixer = new SoundMixer(44100);
        mixer.UpdateSounds(test.World.Sounds);
        var heard = new float[44100 * 4];
        mixer.Mix(heard);
        // 882 values are 441 stereo pairs or 10 ms, one wave of 100 Hz, so each part contains a
        // full peak. Skipping 20 parts leaves out the first attack.
        var peaks = heard.Chunk(882).Skip(20).Select(part => part.Max()).ToArray();
        Assert.InRange(peaks.Min(), peaks.Max() * 0.98f, 1);

        for (var i = 0; i < 20; i++) PlayClip(hum);
        mixer.UpdateSounds(test.World.Sounds);
        mixer.Mix(heard);
        SoundLimit.SoftenPeaks(heard);
        // The sum of 21 sources must end up below the limit of 1, but not much quieter than it.
        Assert.InRange(heard.Max(), 0.9f, 1);
    }

    [Fact]
    public void Playing_notes_allocates_no_memory()
    {
        using var test = new TestWorld();
        var tune = ReadSound(test, """<sound><tune tempo="600" notes="C4+E4+G4 D4 E4+G4 F4 G4 A4 B4 C5"/></sound>"""u8.ToArray());
        // Rendering happens before the measurement, so that its memory isn't counted.
        tune.RenderSamples(44100);
        PlayClip(tune).IsLooping = true;
        test.RunFrames(1, 0.01);
        var mixer = new SoundMixer(44100);
        mixer.UpdateSounds(test.World.Sounds);
        var heard = new float[1024];
        Assert.Equal(0, Allocations.Measure(() =>
        {
            // 200 buffers of 512 pairs last about 2.3 s. The tune has 8 beats of 0.1 s, so the
            // measurement includes the jump back to its start.
            for (var i = 0; i < 200; i++) mixer.Mix(heard);
        }));
    }

    [Fact]
    public void Sound_stops_when_the_player_leaves_the_world()
    {
        using var test = new TestWorld();
        var card = new TestCard();
        using (var device = new SoundDevice(test.World, card))
        {
            PlayClip(CreateConstantClip(1));
            test.RunFrames(1, 0.01);
            device.Run();
            Assert.Equal(0.1f, card.PlaySamples(20)[^1], 0.001f);
        }
        // The world and the card still exist here, so only the disposal of the device can have
        // silenced the source.
        Assert.Equal(0, card.PlaySamples(20)[^1]);
    }

    /// <summary>
    /// XML, WAV and MP3 data all get the same file name, so the format has to be recognized by
    /// content. Errors go to the world's log, where TakeErrors finds them.
    /// </summary>
    private static SoundClip ReadSound(TestWorld test, byte[] bytes) =>
        SoundClip.Read(new AssetFile("Assets/test.mp3", bytes, test.World.Assets, error => test.World.Log.Error(error.ToString())))!;

    /// <summary>
    /// Takes the highest of 320 samples, or 20 ms at 16000 Hz. Clips from XML have no stored
    /// samples and are rendered at that rate, keeping the left channel. A recorded clip must be
    /// mono at 16000 Hz, and the time must lie before its end.
    /// </summary>
    private static float GetPeakAfter(SoundClip clip, float time)
    {
        var samples = clip.Samples.Length > 0 ? clip.Samples : [.. clip.RenderSamples(16000).Where((_, i) => i % 2 == 0)];
        return samples.Skip((int)(time * 16000)).Take(320).Max();
    }

    /// <summary>
    /// Writes a mono file of 16-bit samples, with 0 as the total size after RIFF. Samples must be
    /// at least -1 and below 1, since 1 * 32768 doesn't fit into a short.
    /// </summary>
    private static byte[] CreateWaveFile(float[] samples, int rate) =>
    [
        .. "RIFF"u8, 0, 0, 0, 0, .. "WAVEfmt "u8, 16, 0, 0, 0, 1, 0, 1, 0, .. BitConverter.GetBytes(rate),
        .. BitConverter.GetBytes(rate * 2), 2, 0, 16, 0,
        .. "data"u8, .. BitConverter.GetBytes(samples.Length * 2),
        .. samples.SelectMany(sample => BitConverter.GetBytes((short)(sample * 32768))),
    ];

    private static SoundClip CreateConstantClip(float seconds) => new([.. Enumerable.Repeat(0.1f, (int)(seconds * Rate))], Rate, 1);

    /// <summary>
    /// Needs an entered world, which TestWorld provides. Callers may still change the returned
    /// source, because it is first heard after the next frame.
    /// </summary>
    private static SoundSource PlayClip(SoundClip clip)
    {
        var source = new SceneObject("source").Add<SoundSource>();
        source.Clip = clip;
        source.Play();
        return source;
    }

    /// <summary>Runs a frame and returns the last sample that the player hears.</summary>
    private static float GetNextSample(TestWorld test, SoundMixer mixer)
    {
        // At Rate, the 20 values below are 10 stereo pairs or 0.01 s, exactly as long as this
        // frame, so world and mixer stay in step.
        test.RunFrames(1, 0.01);
        mixer.UpdateSounds(test.World.Sounds);
        var samples = new float[20];
        mixer.Mix(samples);
        return samples[^1];
    }
}
