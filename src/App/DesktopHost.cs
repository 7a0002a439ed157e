using System.Diagnostics;
using System.Security.Cryptography;
using System.Text.Json;
using Client;
using DefProto;
using Platform;

namespace App;

/// <summary>What stands around the game on a desk: the player's account, their reports and pictures, and the way out.</summary>
internal sealed class DesktopHost : IHostApp
{
    private const long LargestReports = 16 << 20;
    private static readonly TimeSpan LongestPayment = TimeSpan.FromSeconds(30);

    private readonly Options options;
    private readonly TcpLineMaker lines;
    private readonly string address;
    private readonly int port;

    public DesktopHost(Options options, LocalPark? park, IRealtimeAsr speech)
    {
        this.options = options;
        Directory.CreateDirectory(options.DataFolder);
        lines = new TcpLineMaker(new KnownServers(Path.Combine(options.DataFolder, "known-servers.txt")));
        (address, port) = options.ServerAddress;
        var account = ReadAccount();
        Start = new StartParameters
        {
            account = account.Name,
            token = account.Secret,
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
            Host = this,
            Lines = lines,
            Voice = new VoiceDevice(),
            Speech = speech,
        };
    }

    public StartParameters Start { get; }

    public ClientSettings Settings { get; }

    public bool HasQuit { get; private set; }

    public void Quit() => HasQuit = true;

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
        using var link = new GameLink(lines, TimeProvider.System);
        string? problem = null;
        var isPaid = false;
        link.StateChanged += state =>
        {
            if (state != NetworkState.Connected)
            {
                problem ??= "网络异常";
                return;
            }
            var payment = new Payment { Account = Start.account, Secret = Start.token, Uuid = uuid, Product = product };
            link.Request<PaymentReceipt>("host.payment.done", payment, _ => isPaid = true, (_, _) => problem = "支付没有完成，请稍后再试");
        };
        link.Connect(address, port);
        for (var watch = Stopwatch.StartNew(); !isPaid && problem is null; Thread.Sleep(10))
        {
            link.Deliver();
            if (watch.Elapsed > LongestPayment) problem ??= "支付超时";
        }
        return isPaid ? uuid.ToString("X16") : throw new InvalidOperationException(problem);
    }

    /// <summary>The account that this machine plays with, made at the first start. Its secret is what proves it.</summary>
    private Account ReadAccount()
    {
        var file = Path.Combine(options.DataFolder, "account.json");
        if (File.Exists(file))
        {
            try
            {
                if (JsonSerializer.Deserialize<Account>(File.ReadAllText(file)) is { Name.Length: > 0, Secret.Length: > 0 } known) return known;
            }
            catch (JsonException)
            {
                // Told below.
            }
            File.Move(file, file + ".damaged", overwrite: true);
            Console.Error.WriteLine($"{file} can't be read and was put aside as {file}.damaged; the game begins with a new account.");
        }
        var number = RandomNumberGenerator.GetInt32(100_000_000, 1_000_000_000);
        var made = new Account($"{number}", Convert.ToHexString(RandomNumberGenerator.GetBytes(24)), $"游客{number % 10000:D4}");
        var form = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) form.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        // Written aside: a full disk must not leave half an account.
        using (var writer = new StreamWriter(file + ".new", form)) writer.Write(JsonSerializer.Serialize(made));
        File.Move(file + ".new", file);
        return made;
    }

    private sealed record Account(string Name, string Secret, string NickName);
}
