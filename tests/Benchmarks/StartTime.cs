/*
 * Starts the built game four times in a row on one temporary data folder, so the first start finds
 * it empty and the later ones find what earlier runs left there. Each run polls the tracking file
 * until the text for entering a scene appears, and then kills the process. The folder is deleted
 * even if a start fails.
 */
using System.Diagnostics;

namespace Benchmarks;

/// <summary>
/// Measures the time from the start of the program until the player stands in the park. Needs a screen and the built game.
/// </summary>
internal static class StartTime
{
    public static void MeasureSeveralStarts(string programPath)
    {
        var data = Directory.CreateTempSubdirectory("start-");
        try
        {
            foreach (var label in new[] { "first start", "next start", "next start", "next start" })
                Console.WriteLine($"{label}: {MeasureStart(programPath, data.FullName).TotalSeconds:0.00} s");
        }
        finally
        {
            data.Delete(recursive: true);
        }
    }

    private static TimeSpan MeasureStart(string programPath, string dataFolder)
    {
        var reports = Path.Combine(dataFolder, "tracking.jsonl");
        // The runs share the folder, so the previous run's tracking file would end the wait at
        // once.
        File.Delete(reports);
        var watch = Stopwatch.StartNew();
        using var game = Process.Start("dotnet", [programPath, "--data", dataFolder, "--quality", "0"]);
        while (!File.Exists(reports) || !File.ReadAllText(reports).Contains("ob_enter_scene", StringComparison.Ordinal))
        {
            if (game.HasExited || watch.Elapsed > TimeSpan.FromMinutes(2))
                throw new InvalidOperationException("The game has not come to the park.");
            Thread.Sleep(10);
        }
        var took = watch.Elapsed;
        game.Kill();
        game.WaitForExit();
        return took;
    }
}
