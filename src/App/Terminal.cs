using System.Runtime.InteropServices;

namespace App;

/// <summary>On Windows a program without a terminal of its own writes nowhere, not even where it was started by hand.</summary>
internal static partial class Terminal
{
    private const uint OfParent = uint.MaxValue;

    public static void Join()
    {
        if (OperatingSystem.IsWindows()) AttachConsole(OfParent);
    }

    [LibraryImport("kernel32.dll")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(uint process);
}
