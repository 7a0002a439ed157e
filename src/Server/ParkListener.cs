using System.Buffers;
using System.IO.Pipelines;
using System.Net;
using System.Security.Cryptography.X509Certificates;
using DefProto;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Connections.Features;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Https;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.FileProviders;
using Microsoft.Extensions.Hosting;

namespace Server;

/// <summary>
/// Makes a park available over the network. Players and downloads use the same port. It also runs the park's timers.
/// </summary>
public sealed class ParkListener : IAsyncDisposable
{
    private static readonly TimeSpan TimerInterval = TimeSpan.FromMilliseconds(20);

    private const int ReadBufferSize = 64 << 10;

    /// <summary>The first byte of an encrypted connection.</summary>
    private static ReadOnlySpan<byte> EncryptionStart => [0x16];

    /// <summary>The first bytes of a download request.</summary>
    private static ReadOnlySpan<byte> DownloadStart => "GET "u8;

    private static readonly TimeSpan RequestTimeout = TimeSpan.FromSeconds(10);

    private readonly ParkServer server;
    private readonly ClientGateway gateway;
    private readonly CancellationTokenSource stopping = new();
    private readonly Task timerLoop;
    private WebApplication web;

    /// <summary>The web server that ran before the park was opened to others. It still serves the players who joined earlier.</summary>
    private WebApplication? previousWeb;

    private ParkListener(ParkServer server, ClientGateway gateway, WebApplication web)
    {
        (this.server, this.gateway, this.web) = (server, gateway, web);
        var addresses = web.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses;
        (Port, ContentPort) = (GetPort(addresses.First()), GetPort(addresses.Last()));
        if (server.Options.IsOpen) server.OpenPort = Port;
        timerLoop = RunTimers();
    }

    public ParkServer Park => server;

    public int Port { get; }

    /// <summary>A second port for downloads, which earlier versions of the game use.</summary>
    public int ContentPort { get; }

    /// <summary>The certificate by which players recognise the park, or null if this computer can't create one.</summary>
    public X509Certificate2? Certificate { get; private set; }

    /// <summary>Returns whether a client has recently tested an address with this key, and reached this park.</summary>
    public bool HasReceivedUnknownKey(string key) => gateway.HasReceivedUnknownKey(key);

    /// <summary>Starts the network server of a park.</summary>
    /// <exception cref="IOException">Thrown if a port is already in use.</exception>
    public static async Task<ParkListener> Start(ParkServer server)
    {
        var gateway = new ClientGateway(server);
        var options = server.Options;
        X509Certificate2? certificate = null;
        try
        {
            certificate = ServerCertificate.LoadOrCreate(server);
        }
        catch (InvalidOperationException) when (!options.IsOpen)
        {
            // A park that is closed to other computers works without a certificate.
        }
        var web = await StartWebServer(server, gateway, certificate, options.IsOpen, options.Port, options.ContentPort)
            .ConfigureAwait(false);
        return new ParkListener(server, gateway, web) { Certificate = certificate };
    }

    /// <summary>Opens the park to players from other computers. Players who are already in the park aren't interrupted.</summary>
    /// <exception cref="InvalidOperationException">Thrown if this computer can't encrypt connections. The message can be shown to the
    /// player.</exception>
    public async Task OpenToOtherComputers()
    {
        Certificate ??= ServerCertificate.LoadOrCreate(server);
        // Don't wait for the old web server to stop, because it serves its players until they leave. Its ports are free at once.
        _ = web.Services.GetRequiredService<IServer>().StopAsync(stopping.Token);
        previousWeb = web;
        try
        {
            web = await StartWebServer(server, gateway, Certificate, isOpen: true, Port, ContentPort).ConfigureAwait(false);
            server.OpenPort = Port;
        }
        catch
        {
            web = await StartWebServer(server, gateway, Certificate, isOpen: false, Port, ContentPort).ConfigureAwait(false);
            throw;
        }
    }

    public async ValueTask DisposeAsync()
    {
        await stopping.CancelAsync().ConfigureAwait(false);
        await timerLoop.ConfigureAwait(false);
        server.Dispose();
        await web.DisposeAsync().ConfigureAwait(false);
        if (previousWeb is not null) await previousWeb.DisposeAsync().ConfigureAwait(false);
        // This also deletes the file in which some systems keep the certificate's key.
        Certificate?.Dispose();
        stopping.Dispose();
    }

    /// <summary>Starts a web server for players and downloads.</summary>
    /// <param name="certificate">Encrypts connections, and lets players recognise the park.</param>
    /// <param name="isOpen">Whether players from other computers can connect.</param>
    private static async Task<WebApplication> StartWebServer(
        ParkServer server, ClientGateway gateway, X509Certificate2? certificate, bool isOpen, int port, int contentPort)
    {
        // Don't read the usual configuration files and environment variables, because they may be meant for other programs on this
        // computer.
        var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.Services.AddSingleton<IHostLifetime, PassiveLifetime>();
        // Keep the read buffer small, so that clients that have to wait don't fill the server's memory.
        builder.WebHost.UseSockets(sockets => (sockets.MaxReadBufferSize, sockets.UnsafePreferInlineScheduling) = (ReadBufferSize, true));
        MemoryPool<byte> memory = null!;
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            memory = kestrel.ApplicationServices.GetRequiredService<IMemoryPoolFactory<byte>>().Create();
            ListenOn(kestrel, port, listen =>
            {
                ConnectionDelegate serveDownload = null!;
                listen.Use(next => connection =>
                    StartsWith(connection, DownloadStart) ? serveDownload(connection)
                    // Connections within this computer need no encryption.
                    : IsFromLoopback(connection) && !StartsWith(connection, EncryptionStart) ? ServeClient(connection)
                    : gateway.SetUpEncryption(connection, next));
                if (certificate is not null) SetUpEncryption(listen, certificate, isOpen);
                listen.Use(next =>
                {
                    serveDownload = next;
                    return ServeClient;
                });
            });
            ListenOn(kestrel, contentPort, _ => { });
            // Download requests have no body.
            (kestrel.Limits.MaxRequestBodySize, kestrel.Limits.RequestHeadersTimeout) = (0, RequestTimeout);
        });
        var web = builder.Build();
        IFileProvider files = server.Options.ContentFolder is { } folder
            ? new PhysicalFileProvider(Path.GetFullPath(folder))
            : new NullFileProvider();
        web.Run(context => gateway.ServeDownload(context, files));
        await web.StartAsync().ConfigureAwait(false);
        return web;

        async Task ServeClient(ConnectionContext connection)
        {
            await gateway.ServeConnection(connection.Transport, connection.Features.Get<ConnectionSlot>()!, isOpen, memory)
                .ConfigureAwait(false);
            // Don't wait until the client has received everything, because it may have lost the connection.
            connection.Abort();
        }

        void ListenOn(KestrelServerOptions kestrel, int port, Action<ListenOptions> configure)
        {
            if (isOpen) kestrel.ListenAnyIP(port, SetUp);
            else kestrel.Listen(IPAddress.Loopback, port, SetUp);

            void SetUp(ListenOptions listen)
            {
                listen.Use(next => connection => gateway.AcceptConnection(connection, next));
                configure(listen);
            }
        }
    }

    private static int GetPort(string address) => new Uri(address).Port;

    /// <summary>Encrypts connections. A closed park refuses players who connect through a tunnel.</summary>
    private static void SetUpEncryption(ListenOptions listen, X509Certificate2 certificate, bool isOpen)
    {
        if (isOpen) listen.UseHttps(certificate);
        else
        {
            listen.UseHttps(new HttpsConnectionAdapterOptions
            {
                ServerCertificateSelector = (_, name) => name == AddressScope.LocalHostName ? certificate : null,
            });
        }
    }

    private static bool IsFromLoopback(ConnectionContext connection) =>
        IPAddress.IsLoopback(((IPEndPoint)connection.RemoteEndPoint!).Address);

    /// <summary>Returns whether the data received so far begins with these bytes. The data isn't consumed.</summary>
    private static bool StartsWith(ConnectionContext connection, ReadOnlySpan<byte> bytes)
    {
        var input = connection.Transport.Input;
        if (!input.TryRead(out var read)) return false;
        Span<byte> start = stackalloc byte[bytes.Length];
        var hasAll = read.Buffer.Length >= bytes.Length;
        if (hasAll) read.Buffer.Slice(0, bytes.Length).CopyTo(start);
        input.AdvanceTo(read.Buffer.Start);
        return hasAll && start.SequenceEqual(bytes);
    }

    private async Task RunTimers()
    {
        using var timer = new PeriodicTimer(TimerInterval);
        try
        {
            while (await timer.WaitForNextTickAsync(stopping.Token).ConfigureAwait(false)) server.RunDueTimers();
        }
        catch (OperationCanceledException)
        {
            // The park is closing.
        }
    }

    /// <summary>Prevents the web server from reacting to exit signals, because the game itself decides when to close the park.</summary>
    private sealed class PassiveLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancel) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancel) => Task.CompletedTask;
    }
}
