using System.Runtime.CompilerServices;

namespace Client.Tests;

/// <summary>
/// Tests that each sample window shows the content listed in <c>windows.txt</c>. After changing a window, update the file with <c>dotnet
/// run -c Release --project tests/Client.Tests -- windows</c>, and check the diff.
/// </summary>
public sealed class WindowContentTests
{
    private static readonly Dictionary<string, string> ExpectedContent = File.ReadLines(FindFile())
        .Select(line => line.Split(": ", 2)).ToDictionary(parts => parts[0], parts => parts[1]);

    public static IEnumerable<object[]> Samples => SampleTests.Samples;

    [Theory]
    [MemberData(nameof(Samples))]
    public void Sample_window_shows_the_expected_content(Type type, string state)
    {
        Assert.True(
            ExpectedContent.TryGetValue(GetSampleName(type, state), out var expected),
            "It isn't written down yet: dotnet run -c Release --project tests/Client.Tests -- windows");
        VisibleContent.AssertMatches(expected, DescribeWindow(type, state));
    }

    /// <summary>
    /// Updates <c>windows.txt</c> with the current content of all sample windows. Lines that still match are kept, because they may contain
    /// asterisks for text that varies.
    /// </summary>
    internal static void UpdateExpectedContent() => File.WriteAllLines(FindFile(), Sample.All.Select(sample =>
    {
        var (name, seen) = (GetSampleName(sample.Type, sample.State), DescribeWindow(sample.Type, sample.State));
        return $"{name}: {(ExpectedContent.TryGetValue(name, out var known) && VisibleContent.MatchesPattern(known, seen) ? known : seen)}";
    }).ToList());

    private static string GetSampleName(Type type, string state) => $"{type.Name}.{state}";

    private static string DescribeWindow(Type type, string state)
    {
        using var stage = new Stage();
        Sample.OpenSampleWindow(stage, type, state);
        return VisibleContent.Describe(stage.World);
    }

    private static string FindFile([CallerFilePath] string here = "") => Path.Combine(Path.GetDirectoryName(here)!, "windows.txt");
}
