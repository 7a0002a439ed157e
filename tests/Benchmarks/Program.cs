using BenchmarkDotNet.Running;
using Benchmarks;

// Run by hand: dotnet run -c Release --project tests/Benchmarks -- --filter '*'
// How long the game takes to start: dotnet run -c Release --project tests/Benchmarks -- start artifacts/publish/App/release/park.dll
// What a client spends on a frame with 50 others around: dotnet run -c Release --project tests/Benchmarks -- people 50
if (args is ["start", var program]) StartTime.Measure(program);
else if (args is ["people", var count]) ClientFrame.Measure(int.Parse(count));
else BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args);
