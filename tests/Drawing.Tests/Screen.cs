using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Drawing.Tests;

/// <summary>Starts a virtual screen for tests that open windows, if the machine has no real one.</summary>
internal static partial class Screen
{
    private static readonly Lazy<string?> StartProblem = new(StartVirtualScreenOrGetProblem);

    /// <summary>The reason why no window can be opened, or null if windows work.</summary>
    public static string? Problem => StartProblem.Value;

    private static string? StartVirtualScreenOrGetProblem()
    {
        if (!OperatingSystem.IsLinux() || Environment.GetEnvironmentVariable("DISPLAY") is { Length: > 0 }) return null;
        try
        {
            var start = new ProcessStartInfo(
                "Xvfb",
                "-displayfd 1 -screen 0 1280x720x24 -nolisten tcp -noreset")
            { RedirectStandardOutput = true, RedirectStandardError = true };
            var server = Process.Start(start)!;
            AppDomain.CurrentDomain.ProcessExit += (_, _) => server.Kill();
            var number = server.StandardOutput.ReadLine();
            if (string.IsNullOrEmpty(number)) return "Xvfb gives no screen.";
            // Set the variable for the whole process as well, because the window library can't see the copy that .NET keeps.
            SetProcessVariable("DISPLAY", $":{number}", 1);
            Environment.SetEnvironmentVariable("DISPLAY", $":{number}");
            return null;
        }
        catch (System.ComponentModel.Win32Exception)
        {
            return "There is no screen, and no Xvfb to make one (Debian: xvfb).";
        }
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    internal static partial int SetProcessVariable(string name, string value, int overwrite);
}
