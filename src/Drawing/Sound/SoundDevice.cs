using System.Runtime.InteropServices;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>Plays what sounds in a world. Without a sound card it stays silent.</summary>
public sealed unsafe class SoundDevice : IDisposable
{
    private const int Rate = 44100;

    private readonly World world;
    private readonly SoundMixer mixer = new(Rate);
    // Held here, since the device calls it for as long as the stream lives.
    private readonly FillBuffer fill;
    private readonly AudioStream stream;

    public SoundDevice(World world)
    {
        this.world = world;
        fill = (samples, frames) => mixer.Mix(new Span<float>(samples, (int)frames * 2));
        SilenceAlsa();
        Raylib.InitAudioDevice();
        IsOpen = Raylib.IsAudioDeviceReady();
        if (!IsOpen) return;
        stream = Raylib.LoadAudioStream(Rate, 32, 2);
        Raylib.SetAudioStreamCallback(stream, (delegate* unmanaged[Cdecl]<void*, uint, void>)Marshal.GetFunctionPointerForDelegate(fill));
        Raylib.PlayAudioStream(stream);
    }

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate void FillBuffer(void* samples, uint frames);

    public bool IsOpen { get; }

    /// <summary>Hears what plays in the world now; called once a frame.</summary>
    public void Run()
    {
        if (IsOpen) mixer.Follow(world.Sounds);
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
}
