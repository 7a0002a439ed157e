using BenchmarkDotNet.Running;
using Benchmarks;

// Run by hand: dotnet run -c Release --project tests/Benchmarks -- --filter '*'
// How long the game takes to start: dotnet run -c Release --project tests/Benchmarks -- start artifacts/bin/App/release/park.dll
if (args is ["start", var program]) StartTime.Measure(program);
else BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args);
