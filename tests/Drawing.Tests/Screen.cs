using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Drawing.Tests;

/// <summary>A virtual screen for tests that open a window, where the machine has none.</summary>
internal static partial class Screen
{
    private static readonly Lazy<string?> Trouble = new(Begin);

    /// <summary>Why no window can open; none when one can.</summary>
    public static string? WhatIsMissing => Trouble.Value;

    private static string? Begin()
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
            // The window library reads the process's own environment, which .NET only copies.
            SetVariable("DISPLAY", $":{number}", 1);
            Environment.SetEnvironmentVariable("DISPLAY", $":{number}");
            return null;
        }
        catch (System.ComponentModel.Win32Exception)
        {
            return "There is no screen, and no Xvfb to make one (Debian: xvfb).";
        }
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    internal static partial int SetVariable(string name, string value, int overwrite);
}
