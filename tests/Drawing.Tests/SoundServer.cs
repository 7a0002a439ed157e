/*
 * Runs pulseaudio as a child process whose socket lies in a temporary folder, and points this
 * process's PULSE_SERVER at it. A restart replaces the process but keeps the folder, so clients
 * find the new server at the same address.
 */
using System.Diagnostics;

namespace Drawing.Tests;

/// <summary>Starts a separate sound server for a test. Its microphone picks up what its speaker plays.</summary>
internal sealed class SoundServer : IDisposable
{
    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("sound-");
    private Process server;

    public SoundServer()
    {
        Screen.SetProcessVariable("PULSE_SERVER", $"unix:{folder}/native", 1);
        server = StartServer();
    }

    public void Restart()
    {
        StopServer();
        server = StartServer();
    }

    public void Dispose()
    {
        StopServer();
        folder.Delete(recursive: true);
    }

    private void StopServer()
    {
        // Kill doesn't wait, and the old process must be gone before a new one uses the same
        // socket path or Dispose deletes the folder.
        server.Kill();
        server.WaitForExit();
        server.Dispose();
    }

    private Process StartServer() => Process.Start(new ProcessStartInfo("pulseaudio")
    {
        ArgumentList =
        {
            "-n", "--daemonize=no", "--use-pid-file=no", "--exit-idle-time=-1", "--log-level=error",
            "--load=module-null-sink", $"--load=module-native-protocol-unix auth-anonymous=1 socket={folder}/native",
        },
        Environment = { ["PULSE_RUNTIME_PATH"] = folder.FullName, ["HOME"] = folder.FullName },
        RedirectStandardError = true,
    })!;
}
