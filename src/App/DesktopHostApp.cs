using System.Diagnostics;
using System.Net;
using System.Runtime.InteropServices;
using System.Text.Json;
using Client;
using DefProto;
using Drawing;
using GameServer;
using Platform;

namespace App;

/// <summary>The desktop program around the game. It keeps the player's account, reports and pictures, and can end the game.</summary>
internal sealed class DesktopHostApp : IHostApp, IDisposable
{
    private const long LargestReports = 16 << 20;

    /// <summary>
    /// Maximum length of a value in a saved report, in characters. Longer values are cut off, because they can contain text from a server.
    /// </summary>
    private const int LongestWord = 10_000;
    private const string LostLine = "网络异常";

    private static readonly TimeSpan LongestPayment = TimeSpan.FromSeconds(30);

    private Options options;
    private readonly LocalPark? park;
    private readonly SoundCard card;
    private readonly TcpConnector lines;
    private PlayerAccount account;
    private readonly ParkAddress address;
    private readonly Lazy<bool> isHere;
    private readonly PosixSignalRegistration[] ends;
    private readonly bool isGiven;
    private string known = "";
    private bool isOpening;
    private bool isArriving = true;
    private string? loss;

    public DesktopHostApp(Options options, LocalPark? park, IRealtimeAsr speech, IVoiceDevice voice, SoundCard card)
    {
        this.options = options;
        this.park = park;
        this.card = card;
        isOpening = options.IsOpen && park is not null;
        var servers = new KnownServers(Path.Combine(options.DataFolder, "known-servers.txt"));
        // Don't ask for a certificate if the park runs in this program, because then no other server can pretend to be it.
        lines = new TcpConnector(servers) { AsksInside = () => park?.Name is null };
        address = options.Server ?? new ParkAddress($"{IPAddress.Loopback}", park!.Port);
        isHere = new Lazy<bool>(() => LocalPark.IsAt(address.Port));
        account = PlayerAccount.Load(options.DataFolder, servers, out loss);
        if (options.Name is { } name && name != account.NickName) KeepName(name);
        Start = new StartParameters
        {
            account = account.Name,
            nick_name = account.NickName,
        }.With(options.Given) with
        {
            hostUrl = address.Host,
            hostPort = address.Port.ToString(),
        };
        if (options.Game is { } game)
            Start = Start with { startupType = game > 0 ? StartupType.GameRoom : StartupType.Normal, initGameId = game };
        isGiven = Start.token.Length > 0 || Start.account != account.Name;
        Settings = new ClientSettings
        {
            DataFolder = options.DataFolder,
            ContentServer = address.ContentServer,
            ServerOpening = park is null ? Task.CompletedTask
                : isGiven ? park.Opening
                : park.Welcome(account),
            OwnVersionFile = PackedContent.List,
            HostApp = this,
            Lines = lines,
            Voice = voice,
            Speech = speech,
        };
        // After an exit signal such as Ctrl+C, close the game normally, so that guests are told why they have to leave. A second signal
        // ends the program at once.
        ends = [.. new[] { PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP }.Select(signal =>
            PosixSignalRegistration.Create(signal, end =>
            {
                end.Cancel = !HasQuit;
                lines.HangUp();
                Quit();
            }))];
    }

    public StartParameters Start { get; }

    public ClientSettings Settings { get; }

    public CSLogin Credentials =>
        isGiven ? new CSLogin { Account = Start.account, Password = Start.token.Length > 0 ? Start.token : Login.Password }
            : park?.Owner is { } hosts ? new CSLogin { Account = account.Name, Password = hosts.OwnerPassword }
            : account.AsFormerHost(Login, lines.Certificate, options.DataFolder);

    public void KeepAccount(string name)
    {
        known = name;
        if (name.Length == 0 || isGiven || (park?.Name ?? lines.Certificate) is not { Length: > 0 } here) return;
        var told = account.KnownAs(name, here);
        if (told != account) Keep(told);
    }

    /// <summary>The account's name on the server that the game is connected to.</summary>
    public string Account => known.Length > 0 ? known : Start.account;

    public string? Supposed => park?.Owner?.PossibleOwnerName;

    public void Answer(bool isThey)
    {
        if (isThey && Supposed is { } name)
        {
            KeepName(name);
            loss = $"欢迎回来，{name}！\n不过朋友的乐园还认不出你。旧电脑上的 account.json 还在的话，"
                + $"关掉游戏，把它放进 {options.DataFolder}，就都认得了。";
        }
        park!.Answer(isThey);
    }

    public ParkAddress? Visited => options.Server;

    public string? GreetOwner(string reached) => park?.Greet(reached);

    public bool HasPark => park is { IsHere: true };

    public bool CanOpenPark => park is { IsClosed: true };

    public string? OpenAddress => park?.Address;

    public IReadOnlyList<string> Guests => park?.GuestsBeside(Account) ?? [];

    public bool TakeOpening() => Interlocked.Exchange(ref isOpening, false) && HasPark;

    public bool TakeArrival() => Interlocked.Exchange(ref isArriving, false);

    public string? TakeLoss() => Interlocked.Exchange(ref loss, null) ?? park?.TakeSurprise() ?? card.TakeLack();

    public bool HasQuit { get; private set; }

    /// <summary>The options for starting the game again in another park, or null if the player has just ended it.</summary>
    public Options? Next { get; private set; }

    /// <summary>The login for the connected park, calculated from the account on this computer.</summary>
    private CSLogin Login => !isGiven && park?.Name is { } home
        ? account.LogInto(home, home, home)
        : account.LogInto(lines.Certificate, Reached, lines.Reached);

    /// <summary>
    /// Identifies the connected park in the same way as earlier versions of the game did. It is the same for every park on this computer,
    /// whatever its port.
    /// </summary>
    private string Reached => park is not null || lines.Reached == $"{IPAddress.Loopback}:{address.Port}" && isHere.Value
        ? PlayerAccount.NeighboursPark
        : lines.Reached;

    public void Dispose()
    {
        foreach (var signal in ends) signal.Dispose();
        lines.HangUp();
    }

    public void KeepName(string name)
    {
        options = options with { Name = null };
        Keep(account with { NickName = name });
    }

    public UserSex Sex => account.Sex;

    public void KeepSex(UserSex sex)
    {
        if (sex != Sex) Keep(account with { Sex = sex });
    }

    public int Look => account.Look;

    public void KeepLook(int avatar)
    {
        if (avatar != Look) Keep(account with { Look = avatar });
    }

    private void Keep(PlayerAccount changed)
    {
        account = changed;
        try
        {
            account.Save(options.DataFolder);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // If the disk is full, the change lasts until the game ends.
        }
    }

    public void Quit() => HasQuit = true;

    public void GoHome() => (HasQuit, Next) = (true, options.At(null));

    public void Visit(ParkAddress park) => (HasQuit, Next) = (true, options.At(park));

    public async Task<string> OpenPark()
    {
        var way = await park!.OpenToFriends();
        // Open the park again when the player returns from a visit to another park.
        options = options with { IsOpen = true };
        return way;
    }

    public void Track(string eventName, IReadOnlyDictionary<string, string> fields)
    {
        var file = Path.Combine(options.DataFolder, "tracking.jsonl");
        if (new FileInfo(file) is { Exists: true, Length: > LargestReports }) File.Move(file, file + ".old", overwrite: true);
        var words = fields.ToDictionary(field => field.Key, field => field.Value[..Math.Min(field.Value.Length, LongestWord)]);
        File.AppendAllText(file, JsonSerializer.Serialize(new { time = DateTimeOffset.UtcNow, eventName, fields = words }) + "\n");
    }

    public string SavePicture(string path)
    {
        var pictures = Environment.GetFolderPath(Environment.SpecialFolder.MyPictures);
        var folder = Path.Combine(pictures.Length > 0 ? pictures : options.DataFolder, "星屿游苑");
        Directory.CreateDirectory(folder);
        var copy = Path.Combine(folder, $"{DateTime.Now:yyyy-MM-dd HH-mm-ss-fff}{Path.GetExtension(path)}");
        File.Copy(path, copy);
        return copy;
    }

    public string Ping(string[] arguments)
    {
        var start = new ProcessStartInfo("ping", arguments)
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // Otherwise, Windows would open a terminal window over the game.
            CreateNoWindow = true,
            Environment = { ["LC_ALL"] = "C" },
        };
        using var ping = Process.Start(start)!;
        ping.ErrorDataReceived += (_, _) => { };
        ping.BeginErrorReadLine();
        return ping.StandardOutput.ReadToEnd();
    }

    /// <summary>Completes a purchase without taking real money. The park is told about the payment, and adds the coins.</summary>
    public string Pay(int rmb, int product, string channel, long uuid)
    {
        // Try again if the connection is lost. The park recognises the payment by its number, and adds the coins only once.
        for (var watch = Stopwatch.StartNew(); ; Thread.Sleep(500))
        {
            if (Pay(product, uuid, watch) is not { } problem) return uuid.ToString("X16");
            if (problem != LostLine || watch.Elapsed > LongestPayment) throw new InvalidOperationException(problem);
        }
    }

    /// <returns>The error message, or null if the payment has succeeded.</returns>
    private string? Pay(int product, long uuid, Stopwatch watch)
    {
        using var link = new GameLink(lines, TimeProvider.System);
        string? problem = null;
        var isPaid = false;
        link.StateChanged += state =>
        {
            if (state != NetworkState.Connected)
            {
                problem ??= LostLine;
                return;
            }
            var login = isGiven ? Credentials : Login;
            var payment = new Payment { Account = login.Account, Secret = login.Password, Uuid = uuid, Product = product };
            if (known.Length > 0 && login.LastingAccount.Length > 0)
                (payment.Account, payment.Secret) = (login.LastingAccount, login.LastingPassword);
            link.Request<PaymentReceipt>(
                "host.payment.done", payment, _ => isPaid = true,
                (code, _) => problem = code == "disconnected" ? LostLine : "支付没有完成，请稍后再试");
        };
        link.Connect(address.Host, address.Port);
        for (; !isPaid && problem is null; Thread.Sleep(10))
        {
            link.Deliver();
            if (watch.Elapsed > LongestPayment) problem ??= "支付超时";
        }
        return isPaid ? null : problem;
    }
}
