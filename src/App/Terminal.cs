using System.Runtime.InteropServices;

namespace App;

/// <summary>Connects the program to the terminal from which it was started. Otherwise, its output would be lost on Windows.</summary>
internal static partial class Terminal
{
    private const uint ParentProcess = uint.MaxValue;

    public static void AttachToParent()
    {
        if (OperatingSystem.IsWindows()) AttachConsole(ParentProcess);
    }

    [LibraryImport("kernel32.dll")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(uint process);
}
