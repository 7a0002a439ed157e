/*
 * Dispatches on the first argument: a known word starts one special run, and anything else is read
 * as up to three numbers for a batch of seeds. The batch puts each seed through a walk, an
 * evening, a party and ten meetings, and prints the failures as they come. Every mode returns zero
 * when it has nothing to report, so the result can serve as an exit code.
 */
namespace Client.Tests.Wandering;

/// <summary>
/// Runs long simulations from the command line: <c>dotnet run -c Release --project tests/Client.Tests -- WALKS [SEED] [PLAYERS]</c>.
/// </summary>
internal static class LongWalks
{
    private const double WalkSeconds = 120;

    /// <summary>The number of simulated meetings for each random walk.</summary>
    private const int MeetingsPerWalk = 10;

    public static int Main(string[] arguments)
    {
        if (arguments is ["windows"])
        {
            WindowContentTests.UpdateExpectedContent();
            return 0;
        }
        if (arguments is ["meetings", ..])
            return Meeting.CountProblems(arguments.ElementAtOrDefault(1) ?? "", arguments.ElementAtOrDefault(2) ?? "");
        // Numbers are optional from the right: "20 500" runs seeds 500 to 519 with 3 players. Text
        // that isn't a number throws.
        int ReadNumber(int index, int defaultValue) => arguments.Length > index ? int.Parse(arguments[index]) : defaultValue;
        if (arguments is ["loud", var minutes])
        {
            var problems = BusyPlayers.FindProblems(Random.Shared.Next(), double.Parse(minutes));
            Console.WriteLine($"{string.Join("\n", problems)}\n{problems.Count} faults");
            return problems.Count;
        }
        if (arguments is ["party", var friends, ..])
        {
            var fault = Party.FindProblem(ReadNumber(2, Random.Shared.Next(1_000_000)), int.Parse(friends));
            Console.WriteLine(fault ?? "Nobody was left out.");
            return fault is null ? 0 : 1;
        }
        var (count, first, players) = (ReadNumber(0, 100), ReadNumber(1, Random.Shared.Next(1_000_000)), ReadNumber(2, 3));
        var faults = 0;
        for (var seed = first; seed < first + count; seed++)
        {
            // Meeting numbers follow from the seed: seed 7 covers meetings 70 to 79 and seed 8
            // goes on at 80, so neighbouring seeds repeat none.
            string?[] results =
            [
                RandomWalk.FindProblem(seed, players, WalkSeconds), Evening.FindProblem(seed), Party.FindProblem(seed),
                .. Enumerable.Range(seed * MeetingsPerWalk, MeetingsPerWalk).Select(Meeting.FindProblem),
            ];
            foreach (var fault in results.OfType<string>())
            {
                faults++;
                Console.WriteLine(fault + "\n");
            }
        }
        Console.WriteLine($"{count} walks and evenings from seed {first}: {faults} with a fault");
        return faults == 0 ? 0 : 1;
    }
}
