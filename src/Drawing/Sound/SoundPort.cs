using System.Runtime.InteropServices;
using Engine;

namespace Drawing;

/// <summary>A connection to the computer's speakers or microphone. Only one thread may open and close such connections.</summary>
internal sealed unsafe partial class SoundPort : IDisposable
{
    private const string Library = "miniaudio";

    /// <summary>
    /// Milliseconds of sound that are requested at a time. A lower value would cause gaps on a busy computer, and a higher one would delay
    /// the sound.
    /// </summary>
    private const uint PieceMilliseconds = 10;
    private const uint Pieces = 3;

    /// <summary>If the sound server requests nothing for this many milliseconds, the connection counts as lost.</summary>
    private const long RequestTimeout = 3000;

    private readonly Call call;
    private readonly nint context = MakeContext();
    private readonly nint device = MakeDevice();
    private readonly bool hasContext, hasDevice, hasBegun;
    private long lastCall = Environment.TickCount64;

    private SoundPort(SoundBackend backend, Kind kind, Side side, Action<nint, nint, int> handleSamples)
    {
        Way = backend;
        call = (_, output, input, frames) =>
        {
            Volatile.Write(ref lastCall, Environment.TickCount64);
            handleSamples(output, input, (int)frames);
        };
        hasContext = IsAvailable(backend, kind) && Begin(&backend, 1, 0, context) == 0;
        if (!hasContext) return;
        var settings = new Settings { PieceMilliseconds = PieceMilliseconds, Pieces = Pieces, Speaker = &side, Microphone = &side };
        var made = MakeSettings(kind, ISoundCard.Rate, Marshal.GetFunctionPointerForDelegate(call), &settings);
        hasDevice = Open(context, made, device) == 0;
        Free(made);
        hasBegun = hasDevice && Start(device) == 0;
    }

    private delegate void Call(nint device, nint output, nint input, uint frames);

    /// <summary>The kind of a sound device, with the number that the sound library uses for it.</summary>
    private enum Kind
    {
        Speaker = 1,
        Microphone = 2,
    }

    private enum Format
    {
        Short = 2,
        Float = 5,
    }

    public SoundBackend Way { get; }

    public bool IsAlive => Environment.TickCount64 - Volatile.Read(ref lastCall) < RequestTimeout;

    /// <summary>Connects to the speakers. Returns null if there are none.</summary>
    /// <param name="backends">The sound interfaces to try.</param>
    /// <param name="fillBuffer">Fills a buffer with the samples to play. Left and right samples alternate.</param>
    public static SoundPort? OpenSpeakers(IEnumerable<SoundBackend> backends, Action<Span<float>> fillBuffer) => OpenFirstAvailable(
        backends, Kind.Speaker, new Side { Format = Format.Float, Channels = 2 },
        (output, _, frames) => fillBuffer(new Span<float>((float*)output, frames * 2)));

    /// <summary>Connects to the microphone. Returns null if there is none.</summary>
    /// <param name="backends">The sound interfaces to try.</param>
    /// <param name="onRecorded">Receives the recorded mono samples.</param>
    public static SoundPort? OpenMicrophone(IEnumerable<SoundBackend> backends, Action<ReadOnlySpan<short>> onRecorded) =>
        OpenFirstAvailable(
        backends, Kind.Microphone, new Side { Format = Format.Short, Channels = 1 },
        (_, input, frames) => onRecorded(new ReadOnlySpan<short>((short*)input, frames)));

    public void Dispose()
    {
        if (hasDevice)
        {
            // Stop the device first. Otherwise, closing it would wait for a sound server that has stopped responding.
            Stop(device);
            Close(device);
        }
        if (hasContext) End(context);
        Free(device);
        Free(context);
        GC.KeepAlive(call);
    }

    private static SoundPort? OpenFirstAvailable(
        IEnumerable<SoundBackend> backends, Kind kind, Side side, Action<nint, nint, int> handleSamples)
    {
        foreach (var way in backends)
        {
            var port = new SoundPort(way, kind, side, handleSamples);
            if (port.hasBegun) return port;
            port.Dispose();
        }
        return null;
    }

    /// <summary>
    /// Returns whether to try a sound interface. Only PulseAudio is tested for this, because the sound library wastes memory each time it
    /// fails to connect to it.
    /// </summary>
    private static bool IsAvailable(SoundBackend backend, Kind kind)
    {
        if (backend != SoundBackend.PulseAudio) return true;
        var format = new PulseFormat { Format = 3, Rate = ISoundCard.Rate, Channels = 1 };
        try
        {
            var stream = OpenPulse(0, "park", kind, 0, "test", &format, 0, 0, 0);
            if (stream != 0) ClosePulse(stream);
            return stream != 0;
        }
        catch (DllNotFoundException)
        {
            return false;
        }
    }

    [LibraryImport("libpulse-simple.so.0", EntryPoint = "pa_simple_new", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint OpenPulse(
        nint server, string program, Kind kind, nint device, string stream, PulseFormat* format, nint places, nint buffer, nint error);

    [LibraryImport("libpulse-simple.so.0", EntryPoint = "pa_simple_free")]
    private static partial void ClosePulse(nint stream);

    [LibraryImport(Library, EntryPoint = "sf_allocate_context")]
    private static partial nint MakeContext();

    [LibraryImport(Library, EntryPoint = "sf_allocate_device")]
    private static partial nint MakeDevice();

    [LibraryImport(Library, EntryPoint = "sf_allocate_device_config")]
    private static partial nint MakeSettings(Kind kind, uint rate, nint call, Settings* settings);

    [LibraryImport(Library, EntryPoint = "sf_free")]
    private static partial void Free(nint made);

    [LibraryImport(Library, EntryPoint = "ma_context_init")]
    private static partial int Begin(SoundBackend* ways, uint count, nint settings, nint context);

    [LibraryImport(Library, EntryPoint = "ma_context_uninit")]
    private static partial int End(nint context);

    [LibraryImport(Library, EntryPoint = "ma_device_init")]
    private static partial int Open(nint context, nint settings, nint device);

    [LibraryImport(Library, EntryPoint = "ma_device_start")]
    private static partial int Start(nint device);

    [LibraryImport(Library, EntryPoint = "ma_device_stop")]
    private static partial int Stop(nint device);

    [LibraryImport(Library, EntryPoint = "ma_device_uninit")]
    private static partial void Close(nint device);

    private struct PulseFormat
    {
        public int Format;
        public uint Rate;
        public byte Channels;
    }

    private struct Settings
    {
        public uint PieceLength;
        public uint PieceMilliseconds;
        public uint Pieces;
        public uint Flags;
        public Side* Speaker;
        public Side* Microphone;
        public nint Wasapi, CoreAudio, Alsa, Pulse, OpenSl, AAudio;
    }

    private struct Side
    {
        public Format Format;
        public uint Channels;
        public nint Device;
        public uint IsExclusive;
    }
}
