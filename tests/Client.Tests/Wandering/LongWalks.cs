namespace Client.Tests.Wandering;

/// <summary>Many walks, by hand: <c>dotnet run -c Release --project tests/Client.Tests -- WALKS [SEED] [PLAYERS]</c>.</summary>
internal static class LongWalks
{
    private const double Seconds = 120;

    public static int Main(string[] arguments)
    {
        if (arguments is ["windows"])
        {
            WindowSightTests.Write();
            return 0;
        }
        if (arguments is ["meetings", var from, var to, ..])
        {
            foreach (var (index, place) in Place.All.Index())
            {
                if (arguments.Length > 3 && !place.Name.Contains(arguments[3])) continue;
                for (var turn = int.Parse(from); turn < int.Parse(to); turn++)
                    if (Meeting.Take(index + turn * Place.All.Count) is { } held) Console.WriteLine(held + "\n");
                Console.WriteLine(Meeting.Table.Split('\n')[^1]);
            }
            return 0;
        }
        int Number(int place, int usual) => arguments.Length > place ? int.Parse(arguments[place]) : usual;
        var (count, first, players) = (Number(0, 100), Number(1, Random.Shared.Next(1_000_000)), Number(2, 3));
        var faults = 0;
        for (var seed = first; seed < first + count; seed++)
        {
            foreach (var fault in new[] { RandomWalk.Take(seed, players, Seconds), Evening.Take(seed) }.OfType<string>())
            {
                faults++;
                Console.WriteLine(fault + "\n");
            }
        }
        Console.WriteLine($"{count} walks and evenings from seed {first}: {faults} with a fault");
        return faults == 0 ? 0 : 1;
    }
}
