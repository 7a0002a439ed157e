using BenchmarkDotNet.Running;
using Benchmarks;
using Benchmarks.TableGames;

// Starts a benchmark: dotnet run -c Release --project tests/Benchmarks -- COMMAND
//   --filter '*'                                   the engine's benchmarks
//   start artifacts/publish/App/release/park.dll   time until the player stands in the park
//   people 50                                      time per frame for a client among 50 residents, without drawing
//   drawing 0 [SCRIPT]                             processor time for drawing a frame at quality 0
//   rounds gobang 100                              how often a new player wins (gobang, seek, bombcat, billiards)
//   client-rounds Tank 100                         the same with the real client (Tank, FishIO, Eliminate, BridgeRace, Parkour)
if (args is ["start", var program]) StartTime.MeasureSeveralStarts(program);
else if (args is ["people", var count]) ClientFrame.MeasureFrameTime(int.Parse(count));
else if (args is ["drawing", var quality, .. var script]) DrawnFrame.MeasureDrawingTime(int.Parse(quality), script.FirstOrDefault());
else if (args is ["rounds", var game, var rounds]) NewcomerRounds.PlayRounds(game, int.Parse(rounds));
// With "friends" as the last argument, two new players run together in the bridge race.
else if (args is ["client-rounds", var kind, var times, .. var with])
    ClientRounds.Measure(Enum.Parse<Client.SubGameType>(kind), int.Parse(times), with is ["friends"]);
else BenchmarkSwitcher.FromAssembly(typeof(StartTime).Assembly).Run(args);
