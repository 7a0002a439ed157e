using System.Diagnostics;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Client;
using Engine;
using Microsoft.AspNetCore.Connections;
using Platform;
using Server;
using Tables;

namespace App;

/// <summary>
/// Runs the server of the player's own park inside the game. If another window of the same system user already runs a park, the player
/// joins that one instead.
/// </summary>
internal sealed class LocalPark : IDisposable
{
    private static readonly TimeSpan GuestExitTimeout = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan ParkOpeningTimeout = TimeSpan.FromSeconds(2);

    /// <summary>How long to wait for a park's answer, which can be slow on a busy computer.</summary>
    private static readonly TimeSpan AnswerTimeout = TimeSpan.FromSeconds(10);

    /// <summary>The ports to try for the park, because other programs may already use some of them.</summary>
    private static readonly int[] Ports = [ParkServerOptions.DefaultPort, 13250, 23250, 33250, 43250];

    private readonly Task<(int Port, bool IsThere)> portSearch = Task.Run(FindPort);
    private readonly Task<ParkListener?> opening;
    private readonly TaskCompletionSource ownerIdentified = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private string? joinMessage;

    /// <param name="clock">The game's clock, so that the park and the game run at the same speed.</param>
    public LocalPark(Options options, TimeProvider clock) => opening = Task.Run(() => StartServer(options, clock));

    public int Port => portSearch.GetAwaiter().GetResult().Port;

    /// <summary>Whether the park runs in this program, and not in another game window.</summary>
    public bool RunsInThisProgram => Listener is not null;

    /// <summary>Whether the park runs in this program, and is closed to players from other computers.</summary>
    public bool IsClosedToFriends => Listener is { Park.OpenPort: null };

    /// <summary>Returns a message about joining another park on this computer, or null. Each message is returned only once.</summary>
    public string? TakeJoinMessage() => Interlocked.Exchange(ref joinMessage, null);

    /// <summary>The address with which friends on the same network can enter the park, or null while it is closed to them.</summary>
    public string? Address => Listener?.Park.OpenPort is { } port ? ParkAddresses.FormatLocalAddress(port) : null;

    /// <summary>The address with which friends elsewhere may enter the park over IPv6, or null if there is none.</summary>
    public string? IPv6Address => Listener?.Park.OpenPort is { } port ? ParkAddresses.FormatIPv6Address(port) : null;

    /// <summary>Whether everybody except the owner's friends needs permission to be in the park.</summary>
    public bool AdmitsOnlyFriends
    {
        get => Listener?.Park.Get<Admission>().AdmitsOnlyFriends == true;
        set => Listener!.Park.Invoke(() => Listener.Park.Get<Admission>().AdmitsOnlyFriends = value);
    }

    private ParkListener? Listener => opening.IsCompletedSuccessfully ? opening.Result : null;

    /// <summary>Identifies the park, usually by its certificate's fingerprint. It is null if the park runs in another program.</summary>
    public string? Identity => Listener is not { } host ? null
        : host.Certificate is { } certificate ? KnownServers.GetFingerprint(certificate) : PlayerAccount.OwnPark;

    /// <summary>The server feature that manages the park's owner, or null if the park runs in another program.</summary>
    public ParkOwner? Owner => Listener is { } host ? GetOwner(host) : null;

    /// <summary>Waits until the park is ready. If it runs in this program, registers the owner, and then lets players in.</summary>
    /// <param name="ownerAccount">The owner's account, or null if nobody owns the park.</param>
    public async Task RegisterOwnerWhenReady(PlayerAccount? ownerAccount)
    {
        if (await opening is { } host && ownerAccount is not null)
            host.Park.Invoke(() => ownerAccount.RegisterAsOwner(Owner!, Identity!));
        ownerIdentified.TrySetResult();
    }

    /// <summary>Handles the player's answer when they are asked whether they are a former owner.</summary>
    public void AnswerOwnerQuestion(bool isFormerOwner) => Listener!.Park.Invoke(() => Owner!.AnswerOwnerQuestion(isFormerOwner));

    /// <summary>
    /// Returns a message if the player has entered the address of their own park, or null if it is another park's address.
    /// </summary>
    /// <param name="identity">The identity of the park at that address, from <see cref="TcpConnector.IdentifyServer"/>.</param>
    public string? GetMessageIfOwnPark(string identity, ParkAddress address)
    {
        if (Listener is not { } host) return null;
        if (host.HasReceivedUnknownKey(identity))
            return address.IsLocalNetwork ? "这不是公网地址，别处的朋友用不了。请用内网穿透。" : "这个地址能用，发给朋友吧。";
        return identity != $"{IPAddress.Loopback}:{host.Port}" ? null
            : Address is { } ownAddress ? $"这是你自己的乐园。同一个网络的朋友填 {ownAddress}。"
            : "这是你自己的乐园。先点“开放乐园”，朋友才能来。";
    }

    public void ThrowIfOpeningFailed()
    {
        if (opening.IsFaulted) opening.GetAwaiter().GetResult();
    }

    /// <summary>Opens the park to friends. Returns instructions for the player on how friends can enter.</summary>
    public Task<string> OpenToFriends() => Task.Run(async () =>
    {
        await Listener!.OpenToOtherComputers();
        return ParkAddresses.DescribeHowToJoin(Listener.Port);
    });

    /// <summary>Returns the names of all players in the park except one.</summary>
    /// <param name="excludedAccount">The account name of the player to leave out.</param>
    public IReadOnlyList<string> GetOtherPlayerNames(string excludedAccount) => Listener?.Park.GetOtherPlayerNames(excludedAccount) ?? [];

    /// <summary>Disconnects all players except the owner, and tells them that the park is closing.</summary>
    public void DisconnectOthers(string ownerAccount)
    {
        if (GetOtherPlayerNames(ownerAccount).Count == 0) return;
        Listener!.Park.DisconnectOthers(ownerAccount);
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < GuestExitTimeout && GetOtherPlayerNames(ownerAccount).Count > 0;)
            Thread.Sleep(10);
    }

    public void Dispose()
    {
        ownerIdentified.TrySetCanceled();
        Task.WaitAny(opening);
        Listener?.DisposeAsync().AsTask().GetAwaiter().GetResult();
    }

    private async Task<ParkListener?> StartServer(Options options, TimeProvider clock)
    {
        var (port, hasPark) = await portSearch;
        var folder = Path.Combine(options.DataFolder, "park");
        if (!hasPark)
        {
            var park = new ParkServer(new ParkServerOptions
            {
                DataFolder = folder,
                ContentFolder = PackedContent.DownloadFolder,
                Port = port,
                ContentPort = port + 1,
                IsOpen = options.IsOpen,
                OwnerIdentified = ownerIdentified.Task,
                Time = clock,
            }, LoadTables());
            park.Failed += failure => Console.Error.WriteLine($"Error: {failure}");
            try
            {
                var host = await ParkListener.Start(park);
                if (host.Certificate is { } certificate)
                    ParkKeys.Save(KnownServers.GetFingerprint(certificate), GetOwner(host).ComputerKey);
                if (options.IsOpen) Console.WriteLine(ParkAddresses.DescribeHowToJoin(host.Port));
                return host;
            }
            catch (IOException problem) when (problem.InnerException is AddressInUseException)
            {
                // Another game window may have opened a park on the same port in the meantime.
                park.Dispose();
                if (!await IsParkAt(port)) throw new InvalidOperationException($"乐园打不开：端口 {port} 或 {port + 1} 被别的程序占用了。请再试一次。", problem);
            }
        }
        joinMessage = File.Exists(Path.Combine(folder, "park.db"))
            ? "这台电脑上已经开着别人的乐园，你现在在那里做客。\n你自己的乐园和东西都还在。\n等那座乐园关了，再打开游戏就能回去。"
            : options.IsOpen && !await IsParkOpenToOthers(port)
            ? "这台电脑上已经有一座乐园，但它没有对外开放。请在那个窗口里点“传送”，再点“开放乐园”。"
            : "这台电脑的另一个窗口里已经开着一座乐园，你现在在那里做客。";
        return null;
    }

    /// <summary>Finds the first port that is free or already used by a park. Returns the port, and whether a park is using it.</summary>
    private static async Task<(int Port, bool IsThere)> FindPort()
    {
        // Report missing game files before anything else, because the park can't run without them.
        _ = PackedContent.VersionFile;
        var usedPorts = IPGlobalProperties.GetIPGlobalProperties().GetActiveTcpListeners().Select(listener => listener.Port).ToHashSet();
        foreach (var port in Ports)
        {
            var isUsed = usedPorts.Contains(port) || usedPorts.Contains(port + 1);
            if (isUsed ? await IsParkAt(port) : IsPortFree(port) && IsPortFree(port + 1)) return (port, isUsed);
        }
        throw new InvalidOperationException($"乐园打不开：端口 {string.Join('、', Ports)} 都被别的程序占用了。请先关掉那些程序，或者重启电脑。");
    }

    private static bool IsPortFree(int port)
    {
        try
        {
            using var trial = new TcpListener(IPAddress.Loopback, port);
            trial.Start();
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    /// <summary>Returns whether another window of this system user runs a park at the port. The park may still be opening.</summary>
    private static async Task<bool> IsParkAt(int port)
    {
        using var limit = new CancellationTokenSource(AnswerTimeout);
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < ParkOpeningTimeout; await Task.Delay(100))
        {
            try
            {
                if (ParkKeys.Find(await TcpConnector.GetLocalFingerprint(port, limit.Token)) is not null) return true;
            }
            catch (SocketException)
            {
                // The park may still be opening, so try again.
            }
            catch (Exception)
            {
                // A park would have answered, so another program is using the port.
                return false;
            }
        }
        return false;
    }

    private static async Task<bool> IsParkOpenToOthers(int port)
    {
        if (ParkAddresses.FindLocalAddresses() is not [var address, ..]) return false;
        try
        {
            using var line = await HostConnector.Connect($"{address}", port, default);
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    private static ParkOwner GetOwner(ParkListener host) => host.Park.Get<ParkOwner>();

    private static TableSet LoadTables()
    {
        var assets = new Assets();
        assets.Add(PackedContent.OpenBundle("table.bdl"));
        var tables = new TableSet();
        foreach (var error in tables.LoadAll(kind => assets.Find<TextAsset>(kind.AssetPath)?.Text))
            Console.Error.WriteLine($"Error: {error}");
        return tables;
    }
}
