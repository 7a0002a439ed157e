using System.Diagnostics;
using System.Runtime.CompilerServices;

namespace Drawing.Tests;

/// <summary>A message bus as a desktop has one, for as long as a test runs. No test meets that of the machine's own desktop.</summary>
internal sealed class TestBus : IDisposable
{
    private static readonly string Socket = Path.Combine(Path.GetTempPath(), $"{Guid.NewGuid():N}");

    private readonly Process daemon = Process.Start(
        new ProcessStartInfo("dbus-daemon", $"--session --address=unix:path={Socket} --print-address --nofork")
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        })!;

    public TestBus() => Address = daemon.StandardOutput.ReadLine()!;

    public string Address { get; }

    public void Dispose()
    {
        daemon.Kill();
        daemon.Dispose();
        File.Delete(Socket);
        Name();
    }

    /// <summary>The address is read once, by whatever looks for it first.</summary>
    [ModuleInitializer]
    internal static void Name()
    {
        Environment.SetEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS", $"unix:path={Socket}");
        Environment.SetEnvironmentVariable(InputMethodDialect.Choice, "@im=none");
    }
}
