using BenchmarkDotNet.Running;
using Benchmarks;
using Benchmarks.TableGames;

// All benchmarks are started by hand. Each command below begins with: dotnet run -c Release --project tests/Benchmarks --
// Benchmarks of the engine: --filter '*'
// Time until the game has started: start artifacts/publish/App/release/park.dll
// Time for a frame of the client among 50 residents, without drawing: people 50
// Processor time for drawing a frame at quality 0, at the park gate or where a script leads the player: drawing 0 [SCRIPT]
// How often a new player wins, and how long rounds take (gobang, seek, bombcat, billiards): rounds gobang 100
// The same with a whole client (Tank, FishIO, Eliminate, BridgeRace, Parkour): client-rounds Tank 100
if (args is ["start", var program]) StartTime.Measure(program);
else if (args is ["people", var count]) ClientFrame.Measure(int.Parse(count));
else if (args is ["drawing", var quality, .. var script]) DrawnFrame.Measure(int.Parse(quality), script.FirstOrDefault());
else if (args is ["rounds", var game, var rounds]) NewcomerRounds.PlayRounds(game, int.Parse(rounds));
// With "friends" as the last argument, two new players run together in the bridge race.
else if (args is ["client-rounds", var kind, var times, .. var with])
    ClientRounds.Measure(Enum.Parse<Client.SubGameType>(kind), int.Parse(times), with is ["friends"]);
else BenchmarkSwitcher.FromAssembly(typeof(StartTime).Assembly).Run(args);
