using System.Collections.Concurrent;
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Compiling;

/// <summary>
/// Reports a build error if an event is used with different argument types in different places. Otherwise, some listeners would never
/// receive the event.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class EventTypesCheck : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor TypeMismatch = new(
        "PARK001", "An event's types don't fit", "\"{0}\" has ({1}) here, but ({2}) in {3}", "Events", DiagnosticSeverity.Error, true,
        customTags: WellKnownDiagnosticTags.CompilationEnd);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => [TypeMismatch];

    public override void Initialize(AnalysisContext context)
    {
        context.EnableConcurrentExecution();
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.RegisterCompilationStartAction(start =>
        {
            var uses = new ConcurrentBag<(string Name, string Types, Location Place)>();
            start.RegisterOperationAction(
                operation => RecordCall((IInvocationOperation)operation.Operation, uses), OperationKind.Invocation);
            start.RegisterCompilationEndAction(end => ReportMismatches(end, uses));
        });
    }

    private static void RecordCall(IInvocationOperation call, ConcurrentBag<(string Name, string Types, Location Place)> uses)
    {
        if (call.TargetMethod is not { ContainingType.Name: "EventDispatcher", Name: "AddListener" or "RemoveListener" or "DispatchEvent" })
            return;
        // Skip calls that only forward an event name, because the name isn't known during the build.
        if (call.Arguments[0].Value.ConstantValue.Value is not string name) return;
        var types = call.TargetMethod.TypeArguments.Select(type => type.ToDisplayString(SymbolDisplayFormat.FullyQualifiedFormat));
        uses.Add((name, string.Join(", ", types).Replace("global::", ""), call.Syntax.GetLocation()));
    }

    private static void ReportMismatches(
        CompilationAnalysisContext context, ConcurrentBag<(string Name, string Types, Location Place)> uses)
    {
        foreach (var name in uses.GroupBy(use => use.Name))
        {
            // Assume that the most frequent types are correct, and report only the calls that differ.
            var kinds = name.GroupBy(use => use.Types).OrderByDescending(kind => kind.Count()).ToArray();
            var usual = kinds[0].First();
            var line = usual.Place.GetLineSpan();
            foreach (var (_, types, place) in kinds.Skip(1).SelectMany(kind => kind))
                context.ReportDiagnostic(
                    Diagnostic.Create(TypeMismatch, place, name.Key, types, usual.Types, $"{line.Path}:{line.StartLinePosition.Line + 1}"));
        }
    }
}
