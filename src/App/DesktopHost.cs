using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Client;
using DefProto;
using Platform;

namespace App;

/// <summary>What stands around the game on a desk: the player's account, their reports and pictures, and the way out.</summary>
internal sealed class DesktopHost : IHostApp
{
    private const long LargestReports = 16 << 20;
    private const string LostLine = "网络异常";

    private static readonly TimeSpan LongestPayment = TimeSpan.FromSeconds(30);

    private readonly Options options;
    private readonly LocalPark? park;
    private readonly TcpLineMaker lines;
    private readonly Account account;
    private readonly string address;
    private readonly int port;
    private bool isOpening;

    public DesktopHost(Options options, LocalPark? park, IRealtimeAsr speech)
    {
        this.options = options;
        this.park = park;
        isOpening = options.IsOpen && park is not null;
        lines = new TcpLineMaker(new KnownServers(KnownServersFile));
        (address, port) = options.ServerAddress;
        account = ReadAccount();
        Start = new StartParameters
        {
            account = account.Name,
            nick_name = options.Name ?? account.NickName,
        }.With(options.Given) with
        {
            hostUrl = address,
            hostPort = port.ToString(),
        };
        if (options.Game is { } game) Start = Start with { startupType = StartupType.GameRoom, initGameId = game };
        Settings = new ClientSettings
        {
            DataFolder = options.DataFolder,
            ContentServer = $"http://{(address.Contains(':') ? $"[{address}]" : address)}:{port + 1}/",
            ServerOpening = park?.Opening ?? Task.CompletedTask,
            OwnVersionFile = Directory.EnumerateFiles(Path.Combine(App.Start.ContentFolder, "server"), ResourceManager.VersionFile, SearchOption.AllDirectories).FirstOrDefault(),
            Host = this,
            Lines = lines,
            Voice = new VoiceDevice(),
            Speech = speech,
        };
    }

    public StartParameters Start { get; }

    public ClientSettings Settings { get; }

    public string Secret => Start.token.Length > 0 ? Start.token : account.ProofFor(lines.Reached);

    public string OldSecret => Start.token.Length == 0 && account.Met.Contains(lines.Reached) ? account.Secret : "";

    public string? Visited => options.Server;

    public IReadOnlyList<string> Guests => park?.GuestsBeside(Start.account) ?? [];

    public bool TakeOpening() => Interlocked.Exchange(ref isOpening, false);

    public bool HasQuit { get; private set; }

    /// <summary>The player goes on in their own park.</summary>
    public bool GoesHome { get; private set; }

    private string KnownServersFile => Path.Combine(options.DataFolder, "known-servers.txt");

    public void Quit() => HasQuit = true;

    public void GoHome() => HasQuit = GoesHome = true;

    public void Track(string eventName, IReadOnlyDictionary<string, string> fields)
    {
        var file = new FileInfo(Path.Combine(options.DataFolder, "tracking.jsonl"));
        if (file is { Exists: true, Length: > LargestReports }) file.MoveTo(file.FullName + ".old", overwrite: true);
        File.AppendAllText(Path.Combine(options.DataFolder, "tracking.jsonl"), JsonSerializer.Serialize(new { time = DateTimeOffset.UtcNow, eventName, fields }) + "\n");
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
        var start = new ProcessStartInfo("ping", arguments) { RedirectStandardOutput = true, RedirectStandardError = true, Environment = { ["LC_ALL"] = "C" } };
        using var ping = Process.Start(start)!;
        ping.ErrorDataReceived += (_, _) => { };
        ping.BeginErrorReadLine();
        return ping.StandardOutput.ReadToEnd();
    }

    /// <summary>Nothing is paid for in a park of one's own: the park hears of it and gives the coins.</summary>
    public string Pay(int rmb, int product, string channel, long uuid)
    {
        // A receipt can be lost on its way. The park knows the payment by its number, and gives the coins once.
        for (var watch = Stopwatch.StartNew(); ; Thread.Sleep(500))
        {
            if (Pay(product, uuid, watch) is not { } problem) return uuid.ToString("X16");
            if (problem != LostLine || watch.Elapsed > LongestPayment) throw new InvalidOperationException(problem);
        }
    }

    /// <returns>What went wrong, or nothing.</returns>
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
            var payment = new Payment { Account = Start.account, Secret = Secret, Uuid = uuid, Product = product };
            link.Request<PaymentReceipt>("host.payment.done", payment, _ => isPaid = true, (code, _) => problem = code == "disconnected" ? LostLine : "支付没有完成，请稍后再试");
        };
        link.Connect(address, port);
        for (; !isPaid && problem is null; Thread.Sleep(10))
        {
            link.Deliver();
            if (watch.Elapsed > LongestPayment) problem ??= "支付超时";
        }
        return isPaid ? null : problem;
    }

    /// <summary>The account that this machine plays with, made at the first start.</summary>
    private Account ReadAccount()
    {
        var file = Path.Combine(options.DataFolder, "account.json");
        var copy = file + ".copy";
        if (File.Exists(file))
        {
            if (Read(file) is { } known)
            {
                // All that the player owns hangs on these few letters.
                if (!File.Exists(copy)) Write(copy, known);
                return known;
            }
            File.Move(file, file + ".damaged", overwrite: true);
            var spare = File.Exists(copy) ? Read(copy) : null;
            Console.Error.WriteLine($"{file} can't be read and was put aside as {file}.damaged; the game begins with {(spare is null ? "a new account" : "its copy")}.");
            if (spare is not null) return Write(file, spare);
        }
        File.Delete(copy);
        var number = RandomNumberGenerator.GetInt32(100_000_000, 1_000_000_000);
        return Write(file, new Account($"{number}", $"游客{number % 10000:D4}", NewKey()));
    }

    /// <returns>None when the file is damaged.</returns>
    private Account? Read(string file)
    {
        try
        {
            return JsonSerializer.Deserialize<Account>(File.ReadAllText(file)) switch
            {
                { Name.Length: > 0, Key.Length: > 0 } known => known,
                { Name.Length: > 0, Secret.Length: > 0 } old => Write(file, old with { Key = NewKey(), Met = ParksSoFar() }),
                _ => null,
            };
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private static string NewKey() => Convert.ToHexString(RandomNumberGenerator.GetBytes(24));

    /// <summary>The parks that an older account has been to: its own, and those whose certificates it knows.</summary>
    private string[] ParksSoFar() =>
        [$"127.0.0.1:{Options.UsualPort}", .. File.Exists(KnownServersFile) ? File.ReadLines(KnownServersFile).Select(line => line[(line.LastIndexOf(' ') + 1)..]) : []];

    private static Account Write(string file, Account account)
    {
        var form = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) form.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        // Written aside: a full disk must not leave half an account.
        using (var writer = new StreamWriter(file + ".new", form)) writer.Write(JsonSerializer.Serialize(account));
        File.Move(file + ".new", file, overwrite: true);
        return account;
    }

    /// <param name="Key">It never leaves this machine: each park gets a proof of its own, which opens the account nowhere else.</param>
    /// <param name="Secret">What older accounts showed to all parks; only those in <paramref name="Met"/> see it once more, to change to a proof.</param>
    private sealed record Account(string Name, string NickName, string Key = "", string Secret = "", string[]? Met = null)
    {
        public string[] Met { get; init; } = Met ?? [];

        public string ProofFor(string server) => Convert.ToHexString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(Key), Encoding.UTF8.GetBytes(server)));
    }
}
