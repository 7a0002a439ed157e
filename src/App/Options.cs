using System.Globalization;
using System.Text.Json;
using Client;

namespace App;

/// <summary>The options from the command line.</summary>
public sealed record Options
{
    public static readonly string Help = $"""
        {Command} [--server HOST[:PORT]] [--open] [--name NAME] [--data DIR] [--quality 0-5]
             [--size WIDTHxHEIGHT] [--full] [--start FILE] [--script FILE] [--slow N] [--game ID]

          --server   join the park at this address instead of your own
          --open     open your park to players on other computers, and print its address
          --name     change your name in the park
          --data     the folder for your account and settings; each window needs its own
          --quality  picture quality; the default depends on the graphics card
          --size     size of the window; the default depends on the screen
          --full     start in full screen; F11 switches it on and off
          --start    a JSON file with the start parameters: account, token, nick_name, sceneType, hostUrl,
                     startupType, initGameId, gameRoomId and more
          --script   play a script instead of using the mouse and keyboard
          --slow     run the game N times slower than real time
          --game     start in the lobby of the mini-game with this ID
        """;

    /// <summary>The command that starts this program in a terminal.</summary>
    public static string Command =>
        Path.GetFileNameWithoutExtension(Environment.ProcessPath) is null or "dotnet" ? "play" : $"\"{Environment.ProcessPath}\"";

    /// <summary>The address of the friend's park to join, or null for the player's own park.</summary>
    public ParkAddress? Server { get; private init; }

    public string? Data { get; private init; }

    public string DataFolder =>
        Data
            ?? Path.Combine(
                Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
                "xingyu-park");

    /// <summary>Returns the same options for another park, without the mini-game from the command line.</summary>
    /// <param name="park">The friend's park, or null for the player's own.</param>
    public Options WithPark(ParkAddress? park) => this with { Server = park, Game = 0 };

    public Options WithDataFolder(string folder) => this with { Data = folder };

    public string? Name { get; init; }

    /// <summary>The start parameters from the file given with --start. They replace the defaults.</summary>
    public JsonElement StartFileValues { get; private init; }

    public bool IsOpen { get; init; }

    public string? Script { get; private init; }

    public int? Quality { get; private init; }

    public (int Width, int Height)? Size { get; private init; }

    public bool IsFullScreen { get; private init; }

    /// <summary>The ID of the mini-game to start with, or 0 for the park. Null means the setting from the start file.</summary>
    public long? Game { get; private init; }

    public double Slow { get; private init; } = 1;

    public bool WantsHelp { get; private init; }

    /// <summary>Reads the command line.</summary>
    /// <exception cref="FormatException">Thrown if an option is invalid. The message can be shown to the player.</exception>
    public static Options Parse(ReadOnlySpan<string> arguments)
    {
        var options = new Options();
        while (arguments is [var name, .. var rest])
        {
            if (name is "--help" or "-h") return options with { WantsHelp = true };
            if (name is "--full" or "--open")
            {
                options = options with
                {
                    IsFullScreen = options.IsFullScreen || name == "--full",
                    IsOpen = options.IsOpen || name == "--open",
                };
                arguments = rest;
                continue;
            }
            if (name is not ("--server" or "--name" or "--data" or "--start" or "--script"
                or "--quality" or "--size" or "--slow" or "--game"))
                throw new FormatException($"There is no option \"{name}\".");
            if (rest is not [var value, ..]) throw new FormatException($"{name} needs a value.");
            options = options.WithOption(name, value);
            arguments = rest[1..];
        }
        return options;
    }

    private Options WithOption(string name, string value)
    {
        switch (name)
        {
            case "--server" when ParkAddress.FindIn(value) is { } address: return this with { Server = address };
            case "--name" when value.Trim().Length is > 0 and <= 24: return this with { Name = value.Trim() };
            case "--data" when value.Length > 0: return this with { Data = value };
            case "--start" when value.Length > 0: return WithStartFile(value);
            case "--script" when value.Length > 0: return this with { Script = value };
            case "--quality" when int.TryParse(value, out var quality) && quality is >= 0 and <= 5: return this with { Quality = quality };
            case "--game" when long.TryParse(value, out var game) && game > 0: return this with { Game = game };
            case "--slow" when double.TryParse(value, NumberStyles.Float, null, out var slow) && slow is > 0 and <= 1000:
                return this with { Slow = slow };
            case "--size" when value.Split('x') is [var width, var height]
                && int.TryParse(width, out var w)
                && int.TryParse(height, out var h)
                && w is >= 320 and <= 16384
                && h is >= 240 and <= 16384:
                return this with { Size = (w, h) };
            default: throw new FormatException($"{name} can't be \"{value}\".");
        }
    }

    /// <summary>
    /// Reads start parameters from a JSON file. The server in the file is used only if the command line doesn't name one.
    /// </summary>
    private Options WithStartFile(string file)
    {
        JsonElement values;
        try
        {
            using var text = JsonDocument.Parse(File.ReadAllBytes(file));
            values = text.RootElement.Clone();
        }
        catch (JsonException fault)
        {
            // Leave out the parser's message, because it could quote the player's password from the file.
            throw new FormatException($"\"{file}\" is no JSON, see line {fault.LineNumber + 1}.");
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
        {
            throw new FormatException($"\"{file}\" can't be read: {fault.Message}");
        }
        if (values.ValueKind != JsonValueKind.Object) throw new FormatException($"\"{file}\" holds no JSON object.");
        var options = this with { StartFileValues = values };
        var start = new StartParameters().WithValuesFrom(values);
        return Server is not null || start.hostUrl.Length == 0
            ? options
            : options.WithOption("--server", start.hostPort.Length > 0 ? $"{start.hostUrl}:{start.hostPort}" : start.hostUrl);
    }
}
