using System.Runtime.InteropServices;
using Client;
using Drawing;
using Engine;
using Platform;
using Speech;

namespace App;

public static class Program
{
    internal static byte[] Icon
    {
        get
        {
            using var file = typeof(Program).Assembly.GetManifestResourceStream("park.ico")!;
            var bytes = new byte[file.Length];
            file.ReadExactly(bytes);
            return bytes;
        }
    }

    public static int Main(string[] arguments)
    {
        Terminal.AttachToParent();
        using var output = new ConsoleWriter(Console.Out);
        using var errors = new ConsoleWriter(Console.Error);
        Console.SetOut(output);
        Console.SetError(errors);
        Options options;
        try
        {
            options = Options.Parse(arguments);
        }
        catch (FormatException problem)
        {
            Console.Error.WriteLine(problem.Message);
            return 1;
        }
        if (options.WantsHelp)
        {
            Console.WriteLine(Options.Help);
            return 0;
        }
        using var card = new SoundCard();
        while (true)
        {
            try
            {
                RunGame(ref options, card);
                return 0;
            }
            catch (Exception problem)
            {
                var isExpected = problem is FormatException or InvalidOperationException or InvalidDataException
                    or IOException or UnauthorizedAccessException;
                var text = problem.GetBaseException() switch
                {
                    _ when isExpected => problem.Message,
                    DllNotFoundException lost when lost.Message.Contains("GLIBC_", StringComparison.Ordinal) =>
                        "这个系统太旧了，打不开游戏。请升级系统（需要 glibc 2.34 或更新的版本）。",
                    DllNotFoundException => "游戏的文件不完整。请先解压整个压缩包，再打开游戏。",
                    var cause => $"游戏出错了，没法继续：{cause.Message}",
                };
                Console.Error.WriteLine(isExpected ? text : $"{problem}\n{text}");
                if (problem is IOException or UnauthorizedAccessException && !DataFolder.IsWritable(options.DataFolder))
                    Console.Error.WriteLine(text = $"游戏的数据存不进 {options.DataFolder}。请检查磁盘空间和写入权限，或者换一个文件夹：{Options.Command} --data 文件夹");
                var unusedFolder = (problem as FolderInUseException)?.UnusedFolder;
                var alternative = unusedFolder is not null ? "再开一个窗口" : options.Server is not null ? "回自己的乐园" : null;
                // Don't show a window if a script is playing the game, because there may be no player to close it.
                if (options.Script is not null || !ProblemWindow.ShowAndWait(text, alternative)) return 1;
                options = unusedFolder is not null ? options.WithDataFolder(unusedFolder) : options.WithPark(null);
            }
        }
    }

    /// <param name="options">The current options. They change when the player goes to another park.</param>
    private static void RunGame(ref Options options, SoundCard card)
    {
        if (OperatingSystem.IsLinux() && !NativeLibrary.TryLoad("libfontconfig.so.1", out var _))
            throw new InvalidOperationException("没有字体，打不开游戏窗口：请安装 libfontconfig（Debian：libfontconfig1）。");
        // Write this message in English, because the system can't display Chinese.
        if (!Fonts.HasChineseFont)
            throw new InvalidOperationException(
                "The game is in Chinese, and this system has no font for that.\n"
                    + "Please install one, such as Noto Sans CJK (Debian, Ubuntu: fonts-noto-cjk).");
        var script = options.Script is { } file ? new ScriptPlayer(File.ReadLines(file)) : null;
        using var folder = new DataFolder(options.DataFolder);
        using var sharedWindow = new SharedWindow();
        while (PlayInPark(options, script, card, sharedWindow) is { } next) options = next;
    }

    /// <summary>Runs the game in one park. Returns the options for the next park, or null if the player has ended the game.</summary>
    private static Options? PlayInPark(Options options, ScriptPlayer? script, SoundCard card, SharedWindow sharedWindow)
    {
        var clock = options.Slow == 1 ? TimeProvider.System : new SlowTime(options.Slow);
        // Start the park first, because it can load in the background while the window opens.
        using var park = options.Server is null ? new LocalPark(options, clock) : null;
        using var world = new World(clock);
        world.Log.Written += line =>
        {
            if (line.Kind > LogKind.Info) Console.Error.WriteLine($"{line.Kind}: {line.Text}");
        };
        world.Assets.ErrorFound += error => Console.Error.WriteLine($"Error: {error}");
        // Ignore the saved full-screen setting if the window has a fixed size, or if a script is playing the game.
        var fullScreen = options.Size is null && script is null ? new FullScreenChoice(options.DataFolder) : null;
        using var window = new GameWindow(world, new WindowSettings
        {
            Title = "星屿游苑",
            Icon = Icon,
            // Scripts click at fixed positions, so their window must always have the same size.
            Size = options.Size ?? (script is null ? null : (1280, 720)),
            IsFullScreen = options.IsFullScreen || fullScreen?.WasFullScreen == true,
            Quality = options.Quality,
        }, sharedWindow);
        if (script is not null) window.Hands = _ => script.SetNextInput(world);
        using var sound = new SoundDevice(world, card);
        world.Sounds.SoundStarted += source =>
        {
            if (script?.SoundLogPath is { } file)
                File.AppendAllText(file, $"{world.Time.UnscaledNow:0.00} {source.Clip?.Name} {source.HeardVolume:0.00}\n");
        };
        // Set the current world once, instead of every frame.
        using var _ = world.Enter();
        // Use separate devices, so that voice chat and speech recognition can turn the microphone on and off independently.
        using var voice = new VoiceDevice(card);
        using var commandVoice = new VoiceDevice(card);
        using var speech = new SpeechRecogniser(Path.Combine(options.DataFolder, "speech"), commandVoice);
        using var host = new DesktopHostApp(options, park, speech, voice, card);
        host.Settings.ApplyTo(world);
        window.ShouldStayOpen = CloseParkQuestion.TryAskBeforeClosingWindow;
        PackedContent.ShowBuiltInScene(world, "Scene_Start");
        while (script is not { IsDone: true } && !host.HasQuit && window.TryRunFrame())
        {
            park?.ThrowIfOpeningFailed();
            sound.Run();
            foreach (var picture in script?.Pictures ?? []) window.SavePicture(picture);
        }
        fullScreen?.Save(window.IsFullScreen);
        if (host.RestartOptions is null && script?.Problem is null) window.Hide();
        park?.DisconnectOthers(host.Account);
        if (script?.Problem is not { } problem) return host.RestartOptions;
        var lastPicture = Path.ChangeExtension(options.Script!, ".png");
        window.SavePicture(lastPicture);
        throw new InvalidOperationException($"{problem} The last picture lies at {lastPicture}.");
    }
}
