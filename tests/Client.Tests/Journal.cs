using System.Diagnostics;
using System.Numerics;
using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>
/// What players see in the tests: each part of each screen with all that it has shown, one after the other. It is written down in the folder
/// that <c>JOURNAL</c> names. Two folders, from before and after a change, show what nobody meant to change:
/// <c>diff -r before after</c>. Numbers are left out of the words, and the places of what moves.
/// </summary>
internal sealed partial class Journal
{
    private const double Pause = 0.2;

    /// <summary>Parts of the screen and their places, in the surface's units and in degrees, are the same within this.</summary>
    private const float Step = 100;
    private const float Turn = 15;

    private static readonly string? Folder = Environment.GetEnvironmentVariable("JOURNAL");
    private static readonly Dictionary<string, int> Names = [];

    private readonly SortedDictionary<string, List<string>> shown = new(StringComparer.Ordinal);
    private readonly Dictionary<string, Vector2> places = [];
    private readonly HashSet<string> seen = [];
    private double next;
    private string? file;

    /// <summary>None unless somebody wants to read it.</summary>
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

    /// <summary>It bears the name of the test that runs; a park may be older than that.</summary>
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

    /// <summary>Of a bar, how many quarters are full; of a button, whether it is grey.</summary>
    private static string Tell((UIVisual Part, string Word) shown) => Number().Replace(shown.Word, "#")
        + (shown.Part is Image { Fill: < 1 and var share } ? $" {MathF.Ceiling(share * 4)}/4" : "")
            + (IsGrey(shown.Part.Object) ? " grey" : "");

    private static bool IsGrey(SceneObject? thing) =>
        thing is not null && (thing.Get<Button>() is { IsInteractable: false } || IsGrey(thing.Parent));

    private void Note(string part, string word, Vector2 place)
    {
        seen.Add(part);
        // Where it is counts once it rests there.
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
