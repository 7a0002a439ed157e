using System.Runtime.InteropServices;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>Mixes what sounds in a world and plays it. Without a sound card it stays silent.</summary>
public sealed unsafe class SoundDevice : IDisposable
{
    private const int Rate = 44100;
    private const int Chunk = 2048;

    private readonly World world;
    private readonly Dictionary<SoundSource, Voice> voices = [];
    private readonly float[] mix = new float[Chunk];
    private readonly AudioStream stream;

    public SoundDevice(World world)
    {
        this.world = world;
        SilenceAlsa();
        Raylib.InitAudioDevice();
        IsOpen = Raylib.IsAudioDeviceReady();
        if (!IsOpen) return;
        Raylib.SetAudioStreamBufferSizeDefault(Chunk);
        stream = Raylib.LoadAudioStream(Rate, 32, 1);
        Raylib.PlayAudioStream(stream);
    }

    public bool IsOpen { get; }

    /// <summary>Fills the device's buffer when there is room; called once a frame.</summary>
    public void Run()
    {
        while (IsOpen && Raylib.IsAudioStreamProcessed(stream))
        {
            Mix();
            fixed (float* samples = mix) Raylib.UpdateAudioStream(stream, samples, Chunk);
        }
    }

    public void Dispose()
    {
        if (!IsOpen) return;
        Raylib.UnloadAudioStream(stream);
        Raylib.CloseAudioDevice();
    }

    /// <summary>Where there is no sound card, Linux's sound library would fill the terminal with complaints.</summary>
    private static void SilenceAlsa()
    {
        if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libasound.so.2", out var library)) return;
        if (!NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out var setHandler)) return;
        ((delegate* unmanaged<delegate* unmanaged<void>, int>)setHandler)(&Ignore);
    }

    [UnmanagedCallersOnly]
    private static void Ignore() { }

    private void Mix()
    {
        Array.Clear(mix);
        foreach (var source in world.Sounds.Playing)
        {
            if (source.Clip is not { } clip) continue;
            ref var voice = ref CollectionsMarshal.GetValueRefOrAddDefault(voices, source, out _);
            if (voice.Starts != source.Starts || voice.Clip != clip) voice = new Voice(clip, source.Starts, source.Time * clip.Rate);
            Add(ref voice, clip, source.HeardVolume, source.IsLooping);
        }
        foreach (var source in voices.Keys)
            if (!source.IsPlaying) voices.Remove(source);
        for (var i = 0; i < mix.Length; i++) mix[i] = Math.Clamp(mix[i], -1, 1);
    }

    private void Add(ref Voice voice, SoundClip clip, float volume, bool loops)
    {
        var samples = clip.Samples;
        var frames = samples.Length / clip.Channels;
        var step = (double)clip.Rate / Rate;
        for (var i = 0; i < mix.Length; i++)
        {
            if (voice.At >= frames - 1)
            {
                if (!loops) return;
                voice.At %= Math.Max(frames - 1, 1);
            }
            var index = (int)voice.At;
            var share = (float)(voice.At - index);
            mix[i] += (samples[index * clip.Channels] * (1 - share) + samples[(index + 1) * clip.Channels] * share) * volume;
            voice.At += step;
        }
    }

    private record struct Voice(SoundClip Clip, int Starts, double At);
}
