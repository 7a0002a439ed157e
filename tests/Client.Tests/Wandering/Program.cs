using Client.Tests.Wandering;

// Long walks, by hand: dotnet run -c Release --project tests/Client.Tests -- WALKS [SEED] [PLAYERS]
var (count, first, players) = (Number(0, 100), Number(1, Random.Shared.Next(1_000_000)), Number(2, 3));
var faults = 0;
for (var seed = first; seed < first + count; seed++)
{
    if (RandomWalk.Take(seed, players, seconds: 120) is not { } fault) continue;
    faults++;
    Console.WriteLine(fault + "\n");
}
Console.WriteLine($"{count} walks from seed {first}: {faults} with a fault");
return faults == 0 ? 0 : 1;

int Number(int place, int usual) => args.Length > place ? int.Parse(args[place]) : usual;
