namespace Client.Tests.Wandering;

/// <summary>
/// Runs long simulations from the command line: <c>dotnet run -c Release --project tests/Client.Tests -- WALKS [SEED] [PLAYERS]</c>.
/// </summary>
internal static class LongWalks
{
    private const double Seconds = 120;

    /// <summary>The number of simulated meetings for each random walk.</summary>
    private const int Meetings = 10;

    public static int Main(string[] arguments)
    {
        if (arguments is ["windows"])
        {
            WindowContentTests.Write();
            return 0;
        }
        if (arguments is ["meetings", ..])
            return Meeting.TakeAll(arguments.ElementAtOrDefault(1) ?? "", arguments.ElementAtOrDefault(2) ?? "");
        int Number(int place, int usual) => arguments.Length > place ? int.Parse(arguments[place]) : usual;
        if (arguments is ["loud", var minutes])
        {
            var missed = BusyPlayers.Spend(Random.Shared.Next(), double.Parse(minutes));
            Console.WriteLine($"{string.Join("\n", missed)}\n{missed.Count} faults");
            return missed.Count;
        }
        if (arguments is ["party", var friends, ..])
        {
            var fault = Party.Take(Number(2, Random.Shared.Next(1_000_000)), int.Parse(friends));
            Console.WriteLine(fault ?? "Nobody was left out.");
            return fault is null ? 0 : 1;
        }
        var (count, first, players) = (Number(0, 100), Number(1, Random.Shared.Next(1_000_000)), Number(2, 3));
        var faults = 0;
        for (var seed = first; seed < first + count; seed++)
        {
            string?[] all =
            [
                RandomWalk.Take(seed, players, Seconds), Evening.Take(seed), Party.Take(seed),
                .. Enumerable.Range(seed * Meetings, Meetings).Select(Meeting.Take),
            ];
            foreach (var fault in all.OfType<string>())
            {
                faults++;
                Console.WriteLine(fault + "\n");
            }
        }
        Console.WriteLine($"{count} walks and evenings from seed {first}: {faults} with a fault");
        return faults == 0 ? 0 : 1;
    }
}
