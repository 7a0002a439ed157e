using System.Collections.Concurrent;
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Compiling;

/// <summary>
/// An event reaches only those who listen with just its types, and nobody else learns of it. So whoever tells or hears one name with
/// other types than the rest is refused while the game is built.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class EventTypesCheck : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Misfit = new(
        "PARK001", "An event's types don't fit", "\"{0}\" has ({1}) here, but ({2}) in {3}", "Events", DiagnosticSeverity.Error, true,
        customTags: WellKnownDiagnosticTags.CompilationEnd);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => [Misfit];

    public override void Initialize(AnalysisContext context)
    {
        context.EnableConcurrentExecution();
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.RegisterCompilationStartAction(start =>
        {
            var uses = new ConcurrentBag<(string Name, string Types, Location Place)>();
            start.RegisterOperationAction(operation => Note((IInvocationOperation)operation.Operation, uses), OperationKind.Invocation);
            start.RegisterCompilationEndAction(end => Compare(end, uses));
        });
    }

    private static void Note(IInvocationOperation call, ConcurrentBag<(string Name, string Types, Location Place)> uses)
    {
        if (call.TargetMethod is not { ContainingType.Name: "EventDispatcher", Name: "AddListener" or "RemoveListener" or "DispatchEvent" })
            return;
        // Who passes a name on is not asked for its types.
        if (call.Arguments[0].Value.ConstantValue.Value is not string name) return;
        var types = call.TargetMethod.TypeArguments.Select(type => type.ToDisplayString(SymbolDisplayFormat.FullyQualifiedFormat));
        uses.Add((name, string.Join(", ", types).Replace("global::", ""), call.Syntax.GetLocation()));
    }

    private static void Compare(CompilationAnalysisContext context, ConcurrentBag<(string Name, string Types, Location Place)> uses)
    {
        foreach (var name in uses.GroupBy(use => use.Name))
        {
            // The odd one out is to be told, not all the others.
            var kinds = name.GroupBy(use => use.Types).OrderByDescending(kind => kind.Count()).ToArray();
            var usual = kinds[0].First();
            var line = usual.Place.GetLineSpan();
            foreach (var (_, types, place) in kinds.Skip(1).SelectMany(kind => kind))
                context.ReportDiagnostic(
                    Diagnostic.Create(Misfit, place, name.Key, types, usual.Types, $"{line.Path}:{line.StartLinePosition.Line + 1}"));
        }
    }
}
