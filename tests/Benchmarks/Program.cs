using BenchmarkDotNet.Running;
using Benchmarks;

// Run by hand: dotnet run -c Release --project tests/Benchmarks -- --filter '*'
// How long the game takes to start: dotnet run -c Release --project tests/Benchmarks -- start artifacts/publish/App/release/park.dll
// What a client spends on a frame with 50 others around: dotnet run -c Release --project tests/Benchmarks -- people 50
// How games go for somebody new to them, over a hundred rounds: dotnet run -c Release --project tests/Benchmarks -- rounds Tank 100
if (args is ["start", var program]) StartTime.Measure(program);
else if (args is ["people", var count]) ClientFrame.Measure(int.Parse(count));
else if (args is ["rounds", var game, var rounds]) Rounds.Measure(Enum.Parse<Client.SubGameType>(game), int.Parse(rounds));
else BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args);
