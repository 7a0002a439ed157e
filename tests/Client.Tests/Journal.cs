using System.Diagnostics;
using System.Numerics;
using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>
/// Records what players see during the tests, so that unintended effects of a change can be found. The environment variable <c>JOURNAL</c>
/// names the output folder. Compare the folders from before and after the change with <c>diff -r</c>.
/// </summary>
internal sealed partial class Journal
{
    private const double RecordingInterval = 0.2;

    /// <summary>
    /// Screen positions are rounded to multiples of this many units, so that small differences don't appear in the journal.
    /// </summary>
    private const float PositionStep = 100;
    private const float AngleStep = 15;

    private static readonly string? Folder = Environment.GetEnvironmentVariable("JOURNAL");
    private static readonly Dictionary<string, int> RunCounts = [];

    private readonly SortedDictionary<string, List<string>> shown = new(StringComparer.Ordinal);
    private readonly Dictionary<string, Vector2> places = [];
    private readonly HashSet<string> seen = [];
    private double nextRecordingTime;
    private string? file;

    /// <summary>Returns a new journal, or null if the environment variable isn't set.</summary>
    public static Journal? CreateIfRequested() => Folder is null ? null : new Journal();

    public void RecordScreens(double now, IEnumerable<ParkPlayer> players)
    {
        if (now < nextRecordingTime) return;
        nextRecordingTime = now + RecordingInterval;
        file ??= CreateFilePath();
        seen.Clear();
        foreach (var player in players)
        {
            using var _ = player.World.Enter();
            var name = player.HostApp.Start.nick_name;
            foreach (var part in VisibleContent.DescribeParts(player.World).GroupBy(part => part.Part.Object.Path))
                RecordPart($"{name} {part.Key}", string.Join('|', part.Select(DescribePart)),
                    ButtonSearch.Middle(part.First().Part.Object) / PositionStep);
            if (player.World.FindAll<Camera>().FirstOrDefault(camera => camera is { IsMain: true, Target: null }) is { } camera)
                RecordPart($"{name} camera", "", new Vector2(camera.Transform.Angles.X, camera.Transform.Angles.Y) / AngleStep);
        }
        foreach (var part in shown.Keys.Where(part => !seen.Contains(part))) AddEntry(part, "-");
    }

    public void WriteFile()
    {
        if (file is not null) File.WriteAllLines(file, shown.Select(part => $"{part.Key}: {string.Join(" → ", part.Value)}"));
    }

    /// <summary>Returns the path of the journal file for the running test, or null if no test is running.</summary>
    private static string? CreateFilePath()
    {
        var test = new StackTrace().GetFrames().Select(frame => frame.GetMethod())
            .FirstOrDefault(method => method?.IsDefined(typeof(FactAttribute), inherit: true) == true);
        if (test is null) return null;
        lock (RunCounts)
        {
            var name = $"{test.DeclaringType!.Name}.{test.Name}";
            RunCounts[name] = RunCounts.GetValueOrDefault(name) + 1;
            return Path.Combine(Directory.CreateDirectory(Folder!).FullName, $"{name}.{RunCounts[name]}.txt");
        }
    }

    /// <summary>Describes a part of the screen in words, without exact numbers.</summary>
    private static string DescribePart((UIVisual Part, string Word) shown) => NumberPattern().Replace(shown.Word, "#")
        + (shown.Part is Image { Fill: < 1 and var share } ? $" {MathF.Ceiling(share * 4)}/4" : "")
            + (IsDisabled(shown.Part.Object) ? " grey" : "");

    private static bool IsDisabled(SceneObject? obj) =>
        obj is not null && (obj.Get<Button>() is { IsInteractable: false } || IsDisabled(obj.Parent));

    private void RecordPart(string partName, string description, Vector2 position)
    {
        seen.Add(partName);
        // Record a part only after it has stopped moving.
        var isResting = places.TryGetValue(partName, out var lastPosition) && Vector2.Distance(lastPosition, position) < 0.01f;
        places[partName] = position;
        if (isResting) AddEntry(partName, $"{description} @{MathF.Round(position.X)},{MathF.Round(position.Y)}");
    }

    private void AddEntry(string partName, string entry)
    {
        if (!shown.TryGetValue(partName, out var lines)) shown[partName] = lines = [];
        if (lines.Count == 0 || lines[^1] != entry) lines.Add(entry);
    }

    [GeneratedRegex(@"\d+")]
    private static partial Regex NumberPattern();
}
