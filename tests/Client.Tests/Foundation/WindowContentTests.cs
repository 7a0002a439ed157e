using System.Runtime.CompilerServices;

namespace Client.Tests;

/// <summary>
/// Tests that each sample window shows what <c>windows.txt</c> lists for it. After changing a window, update that file with <c>dotnet run
/// -c Release --project tests/Client.Tests -- windows</c>, and check its diff.
/// </summary>
public sealed class WindowContentTests
{
    private static readonly Dictionary<string, string> Known = File.ReadLines(FindFile())
        .Select(line => line.Split(": ", 2)).ToDictionary(parts => parts[0], parts => parts[1]);

    public static IEnumerable<object[]> Samples => SampleTests.Samples;

    [Theory]
    [MemberData(nameof(Samples))]
    public void A_window_shows_what_it_is_meant_to(Type type, string state)
    {
        Assert.True(
            Known.TryGetValue(NameOf(type, state), out var expected),
            "It isn't written down yet: dotnet run -c Release --project tests/Client.Tests -- windows");
        VisibleContent.Matches(expected, See(type, state));
    }

    /// <summary>
    /// Writes what all sample windows show to <c>windows.txt</c>. Lines that still match stay unchanged, because they may contain asterisks
    /// for text that varies.
    /// </summary>
    internal static void Write() => File.WriteAllLines(FindFile(), Sample.All.Select(sample =>
    {
        var (name, seen) = (NameOf(sample.Type, sample.State), See(sample.Type, sample.State));
        return $"{name}: {(Known.TryGetValue(name, out var known) && VisibleContent.Fits(known, seen) ? known : seen)}";
    }).ToList());

    private static string NameOf(Type type, string state) => $"{type.Name}.{state}";

    private static string See(Type type, string state)
    {
        using var stage = new Stage();
        Sample.Show(stage, type, state);
        return VisibleContent.Of(stage.World);
    }

    private static string FindFile([CallerFilePath] string here = "") => Path.Combine(Path.GetDirectoryName(here)!, "windows.txt");
}
