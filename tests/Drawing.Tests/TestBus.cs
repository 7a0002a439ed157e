using System.Diagnostics;
using System.Runtime.CompilerServices;

namespace Drawing.Tests;

/// <summary>Starts a desktop message bus (D-Bus) for a test, so that tests never use the real desktop's.</summary>
internal sealed class TestBus : IDisposable
{
    private static readonly string Socket = Path.Combine(Path.GetTempPath(), $"{Guid.NewGuid():N}");

    private readonly string folder = Directory.CreateTempSubdirectory().FullName;
    private readonly Process daemon;

    public TestBus()
    {
        // Write the service file before the bus starts, because the bus doesn't always notice files that are added later.
        var services = Directory.CreateDirectory(Path.Combine(folder, "dbus-1", "services")).FullName;
        File.WriteAllText(Path.Combine(services, $"{StartableService}.service"),
            $"[D-BUS Service]\nName={StartableService}\nExec=/usr/bin/touch {StartedMarkerPath}\n");
        var start = new ProcessStartInfo("dbus-daemon", $"--session --address=unix:path={Socket} --print-address --nofork")
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        start.Environment["XDG_DATA_HOME"] = folder;
        daemon = Process.Start(start)!;
        Address = daemon.StandardOutput.ReadLine()!;
    }

    public string Address { get; }

    /// <summary>The name of a service that the bus starts when a program calls it.</summary>
    public static string StartableService => new InputMethodDialect.IBusDialect().Service;

    /// <summary>The path of a file that appears when the bus has started the test's service.</summary>
    public string StartedMarkerPath => Path.Combine(folder, "begun");

    public void Dispose()
    {
        daemon.Kill();
        daemon.Dispose();
        File.Delete(Socket);
        Directory.Delete(folder, recursive: true);
        SetBusAddress();
    }

    /// <summary>Sets the address of the test bus before any test runs, because programs read it only once.</summary>
    [ModuleInitializer]
    internal static void SetBusAddress()
    {
        Environment.SetEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS", $"unix:path={Socket}");
        Environment.SetEnvironmentVariable(InputMethodDialect.EnvironmentVariable, "@im=none");
    }
}
