using System.Globalization;

namespace App;

/// <summary>What the command line asks for.</summary>
public sealed record Options
{
    public const string Help = """
        play [--server HOST[:PORT]] [--data DIR] [--quality 0-5] [--size WIDTHxHEIGHT] [--full]
             [--script FILE] [--slow N]

          --server   join the park at an address instead of opening one's own
          --data     where accounts, settings and loaded content are kept
          --quality  how much the picture may cost; chosen by the graphics card when absent
          --size     the window's size
          --full     begin with a full screen; F11 changes it at any time
          --script   play by a script instead of by hand
          --slow     let the game run N times slower than real time
        """;

    public string? Server { get; private init; }

    public string? Data { get; private init; }

    public string? Script { get; private init; }

    public int? Quality { get; private init; }

    public int Width { get; private init; } = 1280;

    public int Height { get; private init; } = 720;

    public bool IsFullScreen { get; private init; }

    public double Slow { get; private init; } = 1;

    public bool WantsHelp { get; private init; }

    /// <exception cref="FormatException">What does not fit, for the player to read.</exception>
    public static Options Parse(ReadOnlySpan<string> arguments)
    {
        var options = new Options();
        while (arguments is [var name, .. var rest])
        {
            if (name is "--help" or "-h") return options with { WantsHelp = true };
            if (name == "--full")
            {
                options = options with { IsFullScreen = true };
                arguments = rest;
                continue;
            }
            if (name is not ("--server" or "--data" or "--script" or "--quality" or "--size" or "--slow")) throw new FormatException($"There is no option \"{name}\".");
            if (rest is not [var value, ..]) throw new FormatException($"{name} needs a value.");
            options = options.With(name, value);
            arguments = rest[1..];
        }
        return options;
    }

    private Options With(string name, string value)
    {
        switch (name)
        {
            case "--server": return this with { Server = value };
            case "--data": return this with { Data = value };
            case "--script": return this with { Script = value };
            case "--quality" when int.TryParse(value, out var quality) && quality is >= 0 and <= 5: return this with { Quality = quality };
            case "--slow" when double.TryParse(value, CultureInfo.InvariantCulture, out var slow) && slow is > 0 and <= 1000: return this with { Slow = slow };
            case "--size" when value.Split('x') is [var width, var height]
                && int.TryParse(width, out var w) && int.TryParse(height, out var h) && w is >= 320 and <= 16384 && h is >= 240 and <= 16384:
                return this with { Width = w, Height = h };
            default: throw new FormatException($"{name} can't be \"{value}\".");
        }
    }
}
