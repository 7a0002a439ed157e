using System.Diagnostics;
using System.Runtime.CompilerServices;

namespace Drawing.Tests;

/// <summary>A message bus as a desktop has one, for as long as a test runs. No test meets that of the machine's own desktop.</summary>
internal sealed class TestBus : IDisposable
{
    private static readonly string Socket = Path.Combine(Path.GetTempPath(), $"{Guid.NewGuid():N}");

    private readonly string folder = Directory.CreateTempSubdirectory().FullName;
    private readonly Process daemon;

    public TestBus()
    {
        // The bus reads it as it begins. One that comes later it now and then never notices.
        var services = Directory.CreateDirectory(Path.Combine(folder, "dbus-1", "services")).FullName;
        File.WriteAllText(Path.Combine(services, $"{Offered}.service"), $"[D-BUS Service]\nName={Offered}\nExec=/usr/bin/touch {Begun}\n");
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

    /// <summary>The bus begins what has this name when somebody calls it.</summary>
    public static string Offered => new InputMethodDialect.IBusDialect().Service;

    /// <summary>A file that is there once it has.</summary>
    public string Begun => Path.Combine(folder, "begun");

    public void Dispose()
    {
        daemon.Kill();
        daemon.Dispose();
        File.Delete(Socket);
        Directory.Delete(folder, recursive: true);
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
