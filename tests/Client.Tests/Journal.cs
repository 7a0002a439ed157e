using System.Diagnostics;
using System.Numerics;
using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>
/// Records everything that players see during the tests, without numbers and moving parts. The environment variable <c>JOURNAL</c> names
/// the folder for the files. Compare the folders from before and after a change with <c>diff -r before after</c> to find unintended
/// effects.
/// </summary>
internal sealed partial class Journal
{
    private const double Pause = 0.2;

    /// <summary>
    /// Screen positions are rounded to multiples of this many units, so that small differences don't appear in the journal.
    /// </summary>
    private const float Step = 100;
    private const float Turn = 15;

    private static readonly string? Folder = Environment.GetEnvironmentVariable("JOURNAL");
    private static readonly Dictionary<string, int> Names = [];

    private readonly SortedDictionary<string, List<string>> shown = new(StringComparer.Ordinal);
    private readonly Dictionary<string, Vector2> places = [];
    private readonly HashSet<string> seen = [];
    private double next;
    private string? file;

    /// <summary>Returns a new journal, or null if the environment variable isn't set.</summary>
    public static Journal? Begin() => Folder is null ? null : new Journal();

    public void Look(double now, IEnumerable<ParkPlayer> players)
    {
        if (now < next) return;
        next = now + Pause;
        file ??= FindFile();
        seen.Clear();
        foreach (var player in players)
        {
            using var _ = player.World.Enter();
            var name = player.Host.Start.nick_name;
            foreach (var part in VisibleContent.Parts(player.World).GroupBy(part => part.Part.Object.Path))
                Note($"{name} {part.Key}", string.Join('|', part.Select(Tell)), ButtonSearch.Middle(part.First().Part.Object) / Step);
            if (player.World.FindAll<Camera>().FirstOrDefault(camera => camera is { IsMain: true, Target: null }) is { } camera)
                Note($"{name} camera", "", new Vector2(camera.Transform.Angles.X, camera.Transform.Angles.Y) / Turn);
        }
        foreach (var part in shown.Keys.Where(part => !seen.Contains(part))) Add(part, "-");
    }

    public void Write()
    {
        if (file is not null) File.WriteAllLines(file, shown.Select(part => $"{part.Key}: {string.Join(" → ", part.Value)}"));
    }

    /// <summary>Returns the path of a file with the name of the running test, or null if no test is running.</summary>
    private static string? FindFile()
    {
        var test = new StackTrace().GetFrames().Select(frame => frame.GetMethod())
            .FirstOrDefault(method => method?.IsDefined(typeof(FactAttribute), inherit: true) == true);
        if (test is null) return null;
        lock (Names)
        {
            var name = $"{test.DeclaringType!.Name}.{test.Name}";
            Names[name] = Names.GetValueOrDefault(name) + 1;
            return Path.Combine(Directory.CreateDirectory(Folder!).FullName, $"{name}.{Names[name]}.txt");
        }
    }

    /// <summary>Describes a part of the screen: its words, how many quarters of a bar are full, and whether a button is disabled.</summary>
    private static string Tell((UIVisual Part, string Word) shown) => Number().Replace(shown.Word, "#")
        + (shown.Part is Image { Fill: < 1 and var share } ? $" {MathF.Ceiling(share * 4)}/4" : "")
            + (IsGrey(shown.Part.Object) ? " grey" : "");

    private static bool IsGrey(SceneObject? thing) =>
        thing is not null && (thing.Get<Button>() is { IsInteractable: false } || IsGrey(thing.Parent));

    private void Note(string part, string word, Vector2 place)
    {
        seen.Add(part);
        // Record a part only after it has stopped moving.
        var rests = places.TryGetValue(part, out var before) && Vector2.Distance(before, place) < 0.01f;
        places[part] = place;
        if (rests) Add(part, $"{word} @{MathF.Round(place.X)},{MathF.Round(place.Y)}");
    }

    private void Add(string part, string what)
    {
        if (!shown.TryGetValue(part, out var lines)) shown[part] = lines = [];
        if (lines.Count == 0 || lines[^1] != what) lines.Add(what);
    }

    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();
}
