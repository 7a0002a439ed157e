using BenchmarkDotNet.Running;
using Benchmarks;
using Benchmarks.TableGames;

// Run by hand: dotnet run -c Release --project tests/Benchmarks -- --filter '*'
// How long the game takes to start: dotnet run -c Release --project tests/Benchmarks -- start artifacts/publish/App/release/park.dll
// What a client spends on a frame with 50 others around: dotnet run -c Release --project tests/Benchmarks -- people 50
// What the processor spends on drawing a frame at a quality, at the gate or where a script leads: … -- drawing 0 [SCRIPT]
// How often somebody new wins, and how long rounds take: dotnet run -c Release --project tests/Benchmarks -- rounds gobang 100
// The same for games that live in the client (Tank, FishIO, Eliminate, BridgeRace, Parkour), with a whole one: client-rounds Tank 100
if (args is ["start", var program]) StartTime.Measure(program);
else if (args is ["people", var count]) ClientFrame.Measure(int.Parse(count));
else if (args is ["drawing", var quality, .. var script]) DrawnFrame.Measure(int.Parse(quality), script.FirstOrDefault());
else if (args is ["rounds", var game, var rounds]) NewcomerRounds.Play(game, int.Parse(rounds));
// With "friends" at the end, two who are new to it run in one team of the bridge race.
else if (args is ["client-rounds", var kind, var times, .. var with])
    ClientRounds.Measure(Enum.Parse<Client.SubGameType>(kind), int.Parse(times), with is ["friends"]);
else BenchmarkSwitcher.FromAssembly(typeof(StartTime).Assembly).Run(args);
