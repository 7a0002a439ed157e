/*
 * Runs a park server behind Kestrel, with one port for raw game connections and one for static
 * files over HTTP. `Start` configures and starts the listeners, and only then constructs the host,
 * which reads the bound ports and begins the step loop. From then on, connections reach the server
 * through the nested handler, while the loop advances it on a timer. `DisposeAsync` stops the loop
 * before it disposes the server that both of them use.
 */
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.StaticFiles;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.FileProviders;
using Microsoft.Extensions.Logging;

namespace Server;

/// <summary>Opens a park to the network: a port for players and one for content, and the server's steps in between.</summary>
public sealed class ParkHost : IAsyncDisposable
{
    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(20);

    private readonly ParkServer server;
    private readonly WebApplication web;
    private readonly CancellationTokenSource end = new();
    private readonly Task steps;

    private ParkHost(ParkServer server, WebApplication web)
    {
        this.server = server;
        this.web = web;
        // Kestrel lists addresses in the order of the `Listen` calls, so the player port comes
        // first. With ports 7000 and 7001 on two addresses, 7000, 7001, 7000, 7001 becomes 7000,
        // 7001.
        var ports = web.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.Select(address => new Uri(address).Port).Distinct().ToArray();
        Port = ports[0];
        ContentPort = ports[^1];
        steps = Step();
    }

    public int Port { get; }

    public int ContentPort { get; }

    /// <exception cref="IOException">A port is taken.</exception>
    public static async Task<ParkHost> Start(ParkServer server)
    {
        var options = server.Options;
        var builder = WebApplication.CreateSlimBuilder();
        builder.Logging.ClearProviders();
        // Lets the container pass the server to `GameConnections`. It doesn't dispose instances
        // that it is given, so `DisposeAsync` has to.
        builder.Services.AddSingleton(server);
        builder.WebHost.ConfigureKestrel(kestrel =>
        {
            kestrel.Listen(IPAddress.Loopback, options.Port, listen => listen.UseConnectionHandler<GameConnections>());
            kestrel.Listen(IPAddress.Loopback, options.ContentPort);
            // Without this, only programs on this computer can connect.
            if (!options.IsOpen) return;
            var certificate = ServerCertificate.Load(options.DataFolder);
            foreach (var address in OwnAddresses())
            {
                kestrel.Listen(address, options.Port, listen =>
                {
                    // Must precede the handler, so that the handler reads decrypted bytes.
                    // Loopback connections use no TLS.
                    listen.UseHttps(certificate);
                    listen.UseConnectionHandler<GameConnections>();
                });
                kestrel.Listen(address, options.ContentPort);
            }
        });
        var web = builder.Build();
        if (options.ContentFolder is { } folder)
        {
            // Files with unknown extensions would otherwise get a 404.
            web.UseStaticFiles(new StaticFileOptions
            {
                FileProvider = new PhysicalFileProvider(Path.GetFullPath(folder)),
                ServeUnknownFileTypes = true,
                DefaultContentType = "application/octet-stream",
                ContentTypeProvider = new FileExtensionContentTypeProvider(),
            });
        }
        await web.StartAsync().ConfigureAwait(false);
        return new ParkHost(server, web);
    }

    public async ValueTask DisposeAsync()
    {
        await end.CancelAsync().ConfigureAwait(false);
        // Waits for a running step to finish, so that none uses the disposed server.
        await steps.ConfigureAwait(false);
        server.Dispose();
        await web.DisposeAsync().ConfigureAwait(false);
        end.Dispose();
    }

    private static IEnumerable<IPAddress> OwnAddresses() =>
        NetworkInterface.GetAllNetworkInterfaces()
            .Where(network => network.OperationalStatus == OperationalStatus.Up)
            .SelectMany(network => network.GetIPProperties().UnicastAddresses)
            .Select(unicast => unicast.Address)
            .Where(address => address.AddressFamily == AddressFamily.InterNetwork && !IPAddress.IsLoopback(address));

    /// <summary>
    /// Steps never overlap. If one takes 50 ms, the ticks missed meanwhile count as one, so the
    /// next step follows at once, without catching up on the others.
    /// </summary>
    private async Task Step()
    {
        using var timer = new PeriodicTimer(StepTime);
        try
        {
            while (await timer.WaitForNextTickAsync(end.Token).ConfigureAwait(false)) server.Step();
        }
        catch (OperationCanceledException)
        {
            // The park closes.
        }
    }

    private sealed class GameConnections(ParkServer server) : ConnectionHandler
    {
        /// <summary>
        /// Kestrel keeps the connection open until the returned task completes.
        /// </summary>
        public override Task OnConnectedAsync(ConnectionContext connection) => server.Serve(connection.Transport);
    }
}
