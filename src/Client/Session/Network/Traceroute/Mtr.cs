using System.Net;
using System.Net.Sockets;

namespace QuellTraceroute;

/// <summary>Finds out where packets get lost on the network route to a server. Only one measurement can run at a time.</summary>
public sealed class Mtr : Singleton<Mtr>, IOnClear
{
    private const int maxSched = 6;

    private readonly CancellationTokenSource cancel = new();
    private int isRunning;

    /// <param name="result">Receives the report, on any thread. It isn't called if the game is reset first.</param>
    public void Detect(string addr, Action<string> result)
    {
        if (!MtrHelper.IsValidIPAddress(addr) && !MtrHelper.IsValidDomainName(addr))
        {
            result($"ERROR: not valid domain:{addr}!");
            return;
        }
        if (Interlocked.Exchange(ref isRunning, 1) == 1) return;
        var (host, clock) = (ClientSettings.Current.HostApp, World.Current.Time.Provider);
        Task.Run(async () =>
        {
            var report = await Look(addr, host, clock).ConfigureAwait(false);
            Interlocked.Exchange(ref isRunning, 0);
            if (!cancel.IsCancellationRequested) result(report);
        });
    }

    public void OnClear() => cancel.Cancel();

    private async Task<string> Look(string addr, IHostApp host, TimeProvider clock)
    {
        string ip;
        try
        {
            ip = MtrHelper.IsValidIPAddress(addr)
                ? addr
                : (await Dns.GetHostAddressesAsync(addr, cancel.Token).ConfigureAwait(false))[0].ToString();
        }
        catch (Exception failure) when (failure is SocketException or OperationCanceledException or IndexOutOfRangeException)
        {
            return $"ERROR: cannot resolve domain '{addr}' to IP address!";
        }
        if (MtrHelper.IsIPv6(ip)) return $"ERROR: nosupport ipv6 {ip}, {ip}!";

        var arg = new Arg(addr, ip, clock.GetLocalNow().DateTime, host.RunPing);
        var complete = new TaskCompletionSource();
        var workers = Enumerable.Range(1, maxSched).Select(first => Task.Factory.StartNew(() =>
        {
            if (arg.TraceHops(first, maxSched, cancel.Token)) complete.SetResult();
        }, cancel.Token, TaskCreationOptions.LongRunning, TaskScheduler.Default));
        // Don't wait for hops beyond the server.
        await Task.WhenAny(complete.Task, Task.WhenAll(workers)).ConfigureAwait(false);
        return arg.ToMsg(clock.GetLocalNow().DateTime);
    }
}
