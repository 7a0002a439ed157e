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
using WebRequest = Client.WebRequest;

namespace App;

/// <summary>
/// The player's own park: its server runs inside the program, and others may join it. It opens in the background, and not at
/// all when one runs on this machine already, which the player then joins.
/// </summary>
internal sealed class LocalPark : IDisposable
{
    private static readonly TimeSpan LongestGoodbye = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan LongestOpening = TimeSpan.FromSeconds(2);

    /// <summary>Who takes a connection and says nothing may be a park whose machine stands still, or another program.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(10);

    private const int LongestList = 1 << 20;

    /// <summary>Another program may have the usual one, or the system may keep a whole range for itself.</summary>
    private static readonly int[] Ports = [ParkServerOptions.DefaultPort, 13250, 23250, 33250, 43250];

    private readonly Task<(int Port, bool IsThere)> place = Task.Run(FindPlace);
    private readonly Task<ParkListener?> opening;
    private string? surprise;

    /// <param name="clock">The player's own: a park that ran faster than its player would play without them.</param>
    public LocalPark(Options options, TimeProvider clock) => opening = Task.Run(() => Open(options, clock));

    /// <summary>Whether somebody who opens a park on this machine now comes into the one that is open at a port already.</summary>
    public static bool IsAt(int port) => Ports.Contains(port) && FindPlace().GetAwaiter().GetResult() == (port, true);

    public int Port => place.GetAwaiter().GetResult().Port;

    /// <summary>It runs in this program, not in another window's.</summary>
    public bool IsHere => Listener is not null;

    /// <summary>It does, and lets only players of this machine in.</summary>
    public bool IsClosed => Listener is { Park.OpenPorts: null };

    /// <summary>What players read once who have a park of their own, and find themselves in another one.</summary>
    public string? TakeSurprise() => Interlocked.Exchange(ref surprise, null);

    /// <summary>What friends need to come in; none while it is closed to them.</summary>
    public string? Address => Listener?.Park.OpenPorts is var (port, _) ? ParkAddresses.FormatAddress(port) : null;

    private ParkListener? Listener => opening.IsCompletedSuccessfully ? opening.Result : null;

    /// <summary>Over once there is a park to join.</summary>
    public Task Opening => opening;

    /// <summary>What it is known by, if it runs in this program.</summary>
    public string? Name => Listener is not { } host ? null
        : host.Certificate is { } certificate ? KnownServers.FingerprintOf(certificate) : PlayerAccount.OwnPark;

    /// <summary>Who opens it, if that is this program.</summary>
    public ParkOwner? Owner => Listener?.Park.Get<ParkOwner>();

    /// <summary>Over once there is a park to join. If it runs in this program, it knows then whose it is.</summary>
    public async Task Welcome(PlayerAccount account)
    {
        if (await opening is { } host) host.Park.Invoke(() => account.Open(Owner!, Name!));
    }

    /// <inheritdoc cref="ParkOwner.AnswerOwnerQuestion"/>
    public void Answer(bool isThey) => Listener!.Park.Invoke(() => Owner!.AnswerOwnerQuestion(isThey));

    /// <summary>What players read who try an address and find their own park; nothing when it is another.</summary>
    /// <param name="reached">What <see cref="TcpConnector.Recognise"/> has found there.</param>
    public string? Greet(string reached)
    {
        if (Listener is not { } host) return null;
        if (host.HasReceived(reached)) return "这个地址能用，发给朋友吧。";
        return reached != $"{IPAddress.Loopback}:{host.Port}" ? null
            : Address is { } address ? $"这是你自己的乐园。发给朋友的地址是 {address}。"
            : "这是你自己的乐园。先点“开放乐园”，朋友才能来。";
    }

    /// <summary>Tells why the park can't open, by an exception.</summary>
    public void Check()
    {
        if (opening.IsFaulted) opening.GetAwaiter().GetResult();
    }

    /// <returns>How friends come in.</returns>
    public Task<string> OpenToFriends() => Task.Run(async () =>
    {
        await Listener!.OpenToOthers();
        return ParkAddresses.DescribeHowToJoin(Listener.Port, Listener.ContentPort);
    });

    /// <summary>The names of all players who are here, but for one.</summary>
    public IReadOnlyList<string> GuestsBeside(string account) => Listener?.Park.GetOtherPlayerNames(account) ?? [];

    /// <summary>Lets the others go who are here, with a word.</summary>
    public void SayGoodbye(string account)
    {
        if (GuestsBeside(account).Count == 0) return;
        Listener!.Park.DisconnectOthers(account);
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < LongestGoodbye && GuestsBeside(account).Count > 0;) Thread.Sleep(10);
    }

    public void Dispose()
    {
        Task.WaitAny(opening);
        Listener?.DisposeAsync().AsTask().GetAwaiter().GetResult();
    }

    private async Task<ParkListener?> Open(Options options, TimeProvider clock)
    {
        var (port, isThere) = await place;
        var folder = Path.Combine(options.DataFolder, "park");
        if (!isThere)
        {
            var park = new ParkServer(new ParkServerOptions
            {
                DataFolder = folder,
                ContentFolder = PackedContent.OfPark,
                Port = port,
                ContentPort = port + 1,
                IsOpen = options.IsOpen,
                Time = clock,
            }, LoadTables());
            park.Failed += failure => Console.Error.WriteLine($"Error: {failure}");
            try
            {
                var host = await ParkListener.Start(park);
                if (options.IsOpen) Console.WriteLine(ParkAddresses.DescribeHowToJoin(host.Port, host.ContentPort));
                return host;
            }
            catch (IOException problem) when (problem.InnerException is AddressInUseException)
            {
                // Another window was a little quicker.
                park.Dispose();
                if (!await IsParkThere(port)) throw new InvalidOperationException($"乐园打不开：端口 {port} 或 {port + 1} 被别的程序占用了。请再试一次。", problem);
            }
        }
        if (File.Exists(Path.Combine(folder, "park.db")))
            surprise = "这台电脑上已经开着别人的乐园，你现在在那里做客。\n你自己的乐园和东西都还在。\n等那座乐园关了，再打开游戏就能回去。";
        else if (options.IsOpen && !await IsOpenToOthers(port))
            surprise = "这台电脑上已经有一座乐园，但它没有对外开放。请在那个窗口里点“传送”，再点“开放乐园”。";
        return null;
    }

    /// <summary>Looks for free ports, and whether a park is open at one of them already.</summary>
    private static async Task<(int Port, bool IsThere)> FindPlace()
    {
        // Else no retry would help.
        _ = PackedContent.List;
        var taken = IPGlobalProperties.GetIPGlobalProperties().GetActiveTcpListeners().Select(listener => listener.Port).ToHashSet();
        foreach (var port in Ports)
        {
            var isTaken = taken.Contains(port) || taken.Contains(port + 1);
            if (isTaken ? await IsParkThere(port) : CanListen(port) && CanListen(port + 1)) return (port, isTaken);
        }
        throw new InvalidOperationException($"乐园打不开：端口 {string.Join('、', Ports)} 都被别的程序占用了。请先关掉那些程序，或者重启电脑。");
    }

    private static bool CanListen(int port)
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

    /// <summary>Whether a park is open on this machine, or just opening.</summary>
    private static async Task<bool> IsParkThere(int port)
    {
        var list = new ParkAddress("127.0.0.1", port).ContentServer
            + Path.GetRelativePath(PackedContent.OfPark, PackedContent.List).Replace('\\', '/');
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < LongestOpening; await Task.Delay(100))
        {
            try
            {
                using var request = new WebRequest(list, longest: LongestSilence, largest: LongestList);
                // Some programs have an answer to everything.
                return BundleVersionConfig.Parse(await request.Loading) is not null;
            }
            catch (HttpRequestException problem) when (problem.StatusCode is null)
            {
                // The next try, if there is time for one.
            }
            catch (Exception)
            {
                // Nor is it one that sends something else.
                return false;
            }
        }
        return false;
    }

    private static async Task<bool> IsOpenToOthers(int port)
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
