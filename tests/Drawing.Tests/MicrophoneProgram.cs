using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace Drawing.Tests;

/// <summary>
/// A separate program that opens and closes the microphone again and again while it reads window events. Start it with <c>dotnet run -c
/// Release --project tests/Drawing.Tests -- SECONDS</c>.
/// </summary>
internal static unsafe class MicrophoneProgram
{
    public static int Main(string[] arguments)
    {
        using var window = new TestWindow();
        using var card = new SoundCard();
        for (var watch = Stopwatch.StartNew(); watch.Elapsed.TotalSeconds < double.Parse(arguments[0]);)
        {
            card.MicrophoneHeard += Ignore;
            SDL_Event next;
            while (SDL_PollEvent(&next)) { }
            card.MicrophoneHeard -= Ignore;
        }
        return 0;
    }

    private static void Ignore(ReadOnlySpan<short> samples) { }
}
