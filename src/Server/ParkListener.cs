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

/// <summary>Opens a park to the network: a port for players and one for content, and the server's steps in between.</summary>
public sealed class ParkListener : IAsyncDisposable
{
    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(20);

    private const int ReadAhead = 64 << 10;

    /// <summary>The first byte of an encrypted line.</summary>
    private const byte Handshake = 0x16;

    private static readonly TimeSpan LongestRequest = TimeSpan.FromSeconds(10);

    private readonly ParkServer server;
    private readonly ClientGateway doorway;
    private readonly CancellationTokenSource end = new();
    private readonly Task steps;
    private WebApplication web;

    /// <summary>What listened before the park was opened, with all who had come in by it.</summary>
    private WebApplication? former;

    private ParkListener(ParkServer server, ClientGateway doorway, WebApplication web)
    {
        (this.server, this.doorway, this.web) = (server, doorway, web);
        var addresses = web.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses;
        (Port, ContentPort) = (PortOf(addresses.First()), PortOf(addresses.Last()));
        if (server.Options.IsOpen) server.OpenPorts = (Port, ContentPort);
        steps = Step();
    }

    public ParkServer Park => server;

    public int Port { get; }

    public int ContentPort { get; }

    /// <summary>By which players know the park, wherever it runs; none where this machine can't make one.</summary>
    public X509Certificate2? Certificate { get; private set; }

    /// <inheritdoc cref="ClientGateway.HasReceived"/>
    public bool HasReceived(string key) => doorway.HasReceived(key);

    /// <exception cref="IOException">A port is taken.</exception>
    public static async Task<ParkListener> Start(ParkServer server)
    {
        var doorway = new ClientGateway(server);
        var options = server.Options;
        X509Certificate2? certificate = null;
        try
        {
            certificate = ServerCertificate.Load(server);
        }
        catch (InvalidOperationException) when (!options.IsOpen)
        {
            // Whoever plays here alone can do without.
        }
        var web = await Listen(server, doorway, certificate, options.IsOpen, options.Port, options.ContentPort).ConfigureAwait(false);
        return new ParkListener(server, doorway, web) { Certificate = certificate };
    }

    /// <summary>Lets players from other machines in from now on. Who is here notices nothing.</summary>
    /// <exception cref="InvalidOperationException">This machine can't encrypt their lines; the message is for the player.</exception>
    public async Task Open()
    {
        Certificate ??= ServerCertificate.Load(server);
        // It lets go of its ports at once, and then waits for its players to leave.
        _ = web.Services.GetRequiredService<IServer>().StopAsync(end.Token);
        former = web;
        try
        {
            web = await Listen(server, doorway, Certificate, isOpen: true, Port, ContentPort).ConfigureAwait(false);
            server.OpenPorts = (Port, ContentPort);
        }
        catch
        {
            web = await Listen(server, doorway, Certificate, isOpen: false, Port, ContentPort).ConfigureAwait(false);
            throw;
        }
    }

    public async ValueTask DisposeAsync()
    {
        await end.CancelAsync().ConfigureAwait(false);
        await steps.ConfigureAwait(false);
        server.Dispose();
        await web.DisposeAsync().ConfigureAwait(false);
        if (former is not null) await former.DisposeAsync().ConfigureAwait(false);
        // Some systems keep its key in a file until then.
        Certificate?.Dispose();
        end.Dispose();
    }

    /// <param name="certificate">What encrypts lines and tells players whose park it is.</param>
    /// <param name="isOpen">Players from other machines come in.</param>
    private static async Task<WebApplication> Listen(
        ParkServer server, ClientGateway doorway, X509Certificate2? certificate, bool isOpen, int port, int contentPort)
    {
        // Nothing from files or the environment: they belong to whatever else runs on this machine.
        var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.Services.AddSingleton<IHostLifetime, GuestLifetime>();
        // What a client sends while it has to wait stays on its own machine.
        builder.WebHost.UseSockets(sockets => (sockets.MaxReadBufferSize, sockets.UnsafePreferInlineScheduling) = (ReadAhead, true));
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            var memory = kestrel.ApplicationServices.GetRequiredService<IMemoryPoolFactory<byte>>().Create();
            At(kestrel, port, listen =>
            {
                if (certificate is not null) Encrypt(listen, doorway, certificate, isOpen, memory);
                listen.Run(connection => Serve(doorway, connection, memory));
            });
            At(kestrel, contentPort, _ => { });
            // Whoever wants content has no more to say than what.
            (kestrel.Limits.MaxRequestBodySize, kestrel.Limits.RequestHeadersTimeout) = (0, LongestRequest);
        });
        var web = builder.Build();
        web.Use((context, next) =>
        {
            context.Features.Get<ConnectionSlot>()?.Refresh();
            return next(context);
        });
        if (server.Options.ContentFolder is { } folder)
        {
            web.UseStaticFiles(new StaticFileOptions
            {
                FileProvider = new PhysicalFileProvider(Path.GetFullPath(folder)),
                ServeUnknownFileTypes = true,
            });
        }
        await web.StartAsync().ConfigureAwait(false);
        return web;

        void At(KestrelServerOptions kestrel, int port, Action<ListenOptions> configure)
        {
            if (!isOpen) kestrel.Listen(IPAddress.Loopback, port, configure);
            else
            {
                kestrel.ListenAnyIP(port, listen =>
                {
                    listen.Use(next => connection => doorway.Admit(connection, next));
                    configure(listen);
                });
            }
        }
    }

    private static int PortOf(string address) => new Uri(address).Port;

    /// <summary>
    /// The park's own player comes in as they are, all others over an encrypted line; so those on this machine know whose park it is. A
    /// tunnel that ends here brings guests from this machine's own address: while the park is closed, only who asks for
    /// <see cref="AddressScope.Inside"/> is answered.
    /// </summary>
    private static void Encrypt(
        ListenOptions listen, ClientGateway doorway, X509Certificate2 certificate, bool isOpen, MemoryPool<byte> memory)
    {
        if (!isOpen) listen.Use(next => connection => ClientGateway.Hear(connection, next));
        listen.Use(next => connection =>
            IsHere(connection) && !BeginsEncryption(connection.Transport.Input) ? Serve(doorway, connection, memory) : next(connection));
        if (isOpen) listen.UseHttps(certificate);
        else
        {
            listen.UseHttps(new HttpsConnectionAdapterOptions
            {
                ServerCertificateSelector = (_, name) => name == AddressScope.Inside ? certificate : null,
            });
        }
    }

    private static bool IsHere(ConnectionContext connection) => IPAddress.IsLoopback(((IPEndPoint)connection.RemoteEndPoint!).Address);

    /// <param name="input">Something has come already, which stays there.</param>
    private static bool BeginsEncryption(PipeReader input)
    {
        if (!input.TryRead(out var read)) return false;
        var isIt = !read.Buffer.IsEmpty && read.Buffer.FirstSpan[0] == Handshake;
        input.AdvanceTo(read.Buffer.Start);
        return isIt;
    }

    private static async Task Serve(ClientGateway doorway, ConnectionContext connection, MemoryPool<byte> memory)
    {
        var isOwn = connection.Features.Get<ITlsHandshakeFeature>() is not { } line || line.HostName == AddressScope.Inside
            && IsHere(connection);
        await doorway.Receive(connection.Transport, isOwn, connection.Features.Get<ConnectionSlot>(), memory).ConfigureAwait(false);
        // The other end may be gone without a word, and would never take what is left.
        connection.Abort();
    }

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

    /// <summary>The program around the park decides when to end; the web host must not catch its signals.</summary>
    private sealed class GuestLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancel) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancel) => Task.CompletedTask;
    }
}
