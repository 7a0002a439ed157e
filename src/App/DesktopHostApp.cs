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

/// <summary>The desktop program that runs the game. It saves the player's account and pictures, and can end the game.</summary>
internal sealed class DesktopHostApp : IHostApp, IDisposable
{
    private const long MaxReportFileSize = 16 << 20;

    /// <summary>Maximum length of each value in a tracking report, in characters.</summary>
    private const int MaxValueLength = 10_000;
    private const string NetworkError = "网络异常";

    private static readonly TimeSpan PaymentTimeout = TimeSpan.FromSeconds(30);

    private Options options;
    private readonly LocalPark? park;
    private readonly SoundCard soundCard;
    private readonly TcpConnector connector;
    private PlayerAccount account;
    private readonly ParkAddress address;
    private readonly PosixSignalRegistration[] exitSignals;
    private readonly bool hasGivenAccount;
    private string serverAccountName = "";
    private bool hasJustOpened;
    private bool hasJustArrived = true;
    private string? startupMessage;

    public DesktopHostApp(Options options, LocalPark? park, IRealtimeAsr speech, IVoiceDevice voice, SoundCard soundCard)
    {
        this.options = options;
        this.park = park;
        this.soundCard = soundCard;
        hasJustOpened = options.IsOpen && park is not null;
        var servers = new KnownServers(Path.Combine(options.DataFolder, "known-servers.txt"));
        // The connection to a park in this program needs no certificate check, because no other server can use its port.
        connector = new TcpConnector(servers) { ChecksLocalServers = () => park?.Identity is null };
        address = options.Server ?? new ParkAddress($"{IPAddress.Loopback}", park!.Port);
        account = PlayerAccount.Load(options.DataFolder, servers, out startupMessage);
        if (options.Name is { } name && name != account.NickName) SaveName(name);
        Start = new StartParameters
        {
            account = account.Name,
            nick_name = account.NickName,
        }.WithValuesFrom(options.StartFileValues) with
        {
            hostUrl = address.Host,
            hostPort = address.Port.ToString(),
        };
        if (options.Game is { } game)
            Start = Start with { startupType = game > 0 ? StartupType.GameRoom : StartupType.Normal, initGameId = game };
        hasGivenAccount = Start.token.Length > 0 || Start.account != account.Name;
        Settings = new ClientSettings
        {
            DataFolder = options.DataFolder,
            ContentServer = address.ContentServer,
            ServerReady = park?.RegisterOwnerWhenReady(hasGivenAccount ? null : account) ?? Task.CompletedTask,
            PackedVersionFile = PackedContent.VersionFile,
            HostApp = this,
            Lines = connector,
            Voice = voice,
            Speech = speech,
        };
        // After an exit signal such as Ctrl+C, close the game normally, so that guests are told why they have to leave. A second signal
        // ends the program at once.
        exitSignals = [.. new[] { PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP }.Select(signal =>
            PosixSignalRegistration.Create(signal, end =>
            {
                end.Cancel = !HasQuit;
                connector.SendGoodbyeToAll();
                Quit();
            }))];
    }

    public StartParameters Start { get; }

    public ClientSettings Settings { get; }

    public CSLogin Credentials
    {
        get
        {
            var login = hasGivenAccount
                ? new CSLogin { Account = Start.account, Password = Start.token.Length > 0 ? Start.token : OwnLogin.Password }
                : park?.Owner is { } hosts ? new CSLogin { Account = account.Name, Password = hosts.OwnerPassword }
                : account.AddFormerOwnerProof(OwnLogin, connector.CertificateFingerprint, options.DataFolder);
            login.ComputerKey = ComputerKey ?? "";
            return login;
        }
    }

    public void SaveAccountName(string name)
    {
        serverAccountName = name;
        if (name.Length == 0 || hasGivenAccount || (park?.Identity ?? connector.CertificateFingerprint) is not { Length: > 0 } parkIdentity)
            return;
        var updated = account.WithNameInPark(name, parkIdentity);
        if (updated != account) SaveAccount(updated);
    }

    /// <summary>The account's name on the server that the game is connected to.</summary>
    public string Account => serverAccountName.Length > 0 ? serverAccountName : Start.account;

    public string? PossibleOwnerName => park?.Owner?.PossibleOwnerName;

    public void AnswerOwnerQuestion(bool isFormerOwner)
    {
        if (isFormerOwner && PossibleOwnerName is { } name)
        {
            SaveName(name);
            startupMessage = $"欢迎回来，{name}！\n不过朋友的乐园还认不出你。旧电脑上的 account.json 还在的话，"
                + $"关掉游戏，把它放进 {options.DataFolder}，就都认得了。";
        }
        park!.AnswerOwnerQuestion(isFormerOwner);
    }

    public ParkAddress? VisitedPark => options.Server;

    public string? GetMessageIfOwnPark(string identity, ParkAddress address) => park?.GetMessageIfOwnPark(identity, address);

    public bool RunsPark => park is { RunsInThisProgram: true };

    public bool CanOpenPark => park is { IsClosedToFriends: true };

    public string? AddressForFriends => park?.Address;

    public string? IPv6AddressForFriends => park?.IPv6Address;

    public bool AdmitsOnlyFriends
    {
        get => park is { AdmitsOnlyFriends: true };
        set => park!.AdmitsOnlyFriends = value;
    }

    public IReadOnlyList<string> Guests => park?.GetOtherPlayerNames(Account) ?? [];

    public bool IsFirstCallAfterOpeningPark() => Interlocked.Exchange(ref hasJustOpened, false) && RunsPark;

    public bool IsFirstCallAfterEnteringPark() => Interlocked.Exchange(ref hasJustArrived, false);

    public string? TakeStartupMessage() =>
        Interlocked.Exchange(ref startupMessage, null) ?? park?.TakeJoinMessage() ?? soundCard.TakeProblemMessage();

    public bool HasQuit { get; private set; }

    /// <summary>The options for restarting the game in another park, or null if it shouldn't restart.</summary>
    public Options? RestartOptions { get; private set; }

    /// <summary>The login for the connected park, calculated from the account on this computer.</summary>
    private CSLogin OwnLogin => !hasGivenAccount && park?.Identity is { } home
        ? account.CreateLogin(home, home, home)
        // The login for other windows on this computer depends on the port. Never send it to a friend's park, because the player may
        // reach other parks through the same port.
        : ComputerKey is not null
            ? account.CreateLogin(connector.CertificateFingerprint, PlayerAccount.OtherLocalPark, connector.ServerIdentity)
            : account.CreateLogin(
                connector.CertificateFingerprint, connector.CertificateFingerprint, connector.CertificateFingerprint);

    /// <summary>The key that proves to a park that the player isn't a guest, or null if the park isn't run by this system user.</summary>
    private string? ComputerKey =>
        park?.Owner is { } owner ? owner.ComputerKey
            : connector.ServerIdentity == $"{IPAddress.Loopback}:{address.Port}" ? ParkKeys.Find(connector.CertificateFingerprint)
            : null;

    public void Dispose()
    {
        foreach (var signal in exitSignals) signal.Dispose();
        connector.SendGoodbyeToAll();
    }

    public void SaveName(string name)
    {
        options = options with { Name = null };
        SaveAccount(account with { NickName = name });
    }

    public UserSex Sex => account.Sex;

    public void SaveSex(UserSex sex)
    {
        if (sex != Sex) SaveAccount(account with { Sex = sex });
    }

    public int Look => account.Look;

    public void SaveAvatar(int avatar)
    {
        if (avatar != Look) SaveAccount(account with { Look = avatar });
    }

    private void SaveAccount(PlayerAccount updatedAccount)
    {
        account = updatedAccount;
        try
        {
            account.Save(options.DataFolder);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Ignore the error. The change is then lost when the game ends.
        }
    }

    public void Quit() => HasQuit = true;

    public void ReturnToOwnPark() => (HasQuit, RestartOptions) = (true, options.WithPark(null));

    public void VisitPark(ParkAddress park) => (HasQuit, RestartOptions) = (true, options.WithPark(park));

    public async Task<string> OpenParkToFriends()
    {
        var instructions = await park!.OpenToFriends();
        // Open the park to friends again when the player returns from a visit.
        options = options with { IsOpen = true };
        return instructions;
    }

    public void Track(string eventName, IReadOnlyDictionary<string, string> fields)
    {
        var file = Path.Combine(options.DataFolder, "tracking.jsonl");
        if (new FileInfo(file) is { Exists: true, Length: > MaxReportFileSize }) File.Move(file, file + ".old", overwrite: true);
        var values = fields.ToDictionary(field => field.Key, field => field.Value[..Math.Min(field.Value.Length, MaxValueLength)]);
        File.AppendAllText(file, JsonSerializer.Serialize(new { time = DateTimeOffset.UtcNow, eventName, fields = values }) + "\n");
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

    public string RunPing(string[] arguments)
    {
        var start = new ProcessStartInfo("ping", arguments)
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // Don't open a terminal window over the game on Windows.
            CreateNoWindow = true,
            Environment = { ["LC_ALL"] = "C" },
        };
        using var ping = Process.Start(start)!;
        ping.ErrorDataReceived += (_, _) => { };
        ping.BeginErrorReadLine();
        return ping.StandardOutput.ReadToEnd();
    }

    /// <summary>Confirms a purchase to the park, which then adds the coins. No real money is charged.</summary>
    public string Pay(int rmb, int productId, string channel, long uuid)
    {
        // Try again if the connection is lost. The park recognises the payment by its number, and adds the coins only once.
        for (var watch = Stopwatch.StartNew(); ; Thread.Sleep(500))
        {
            if (SendPayment(productId, uuid, watch) is not { } problem) return uuid.ToString("X16");
            if (problem != NetworkError || watch.Elapsed > PaymentTimeout) throw new InvalidOperationException(problem);
        }
    }

    /// <summary>Sends a payment to the park. Returns an error message, or null if the payment succeeded.</summary>
    private string? SendPayment(int productId, long paymentId, Stopwatch elapsedTime)
    {
        using var link = new GameLink(connector, TimeProvider.System);
        string? problem = null;
        var isPaid = false;
        link.StateChanged += state =>
        {
            if (state != NetworkState.Connected)
            {
                problem ??= NetworkError;
                return;
            }
            var login = hasGivenAccount ? Credentials : OwnLogin;
            var payment = new Payment { Account = login.Account, Secret = login.Password, Uuid = paymentId, Product = productId };
            if (serverAccountName.Length > 0 && login.LastingAccount.Length > 0)
                (payment.Account, payment.Secret) = (login.LastingAccount, login.LastingPassword);
            link.Request<PaymentReceipt>(
                "host.payment.done", payment, _ => isPaid = true,
                (code, _) => problem = code == "disconnected" ? NetworkError : "支付没有完成，请稍后再试");
        };
        link.Connect(address.Host, address.Port);
        for (; !isPaid && problem is null; Thread.Sleep(10))
        {
            link.DeliverMessages();
            if (elapsedTime.Elapsed > PaymentTimeout) problem ??= "支付超时";
        }
        return isPaid ? null : problem;
    }
}
