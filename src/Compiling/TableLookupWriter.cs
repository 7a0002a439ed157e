/*
 * Picks its output by the name of the assembly being compiled: Tables gets the list, Client gets
 * the lookups, and others get nothing. Both writers take their tables from FindRecordClasses,
 * which searches the Tables namespace in source and references alike. Its ordinal sort keeps the
 * generated text in a stable order.
 */
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;

namespace Compiling;

/// <summary>
/// Generates code for the game's data tables during the build: a list of all tables, and four lookup methods per table for the client.
/// </summary>
[Generator]
public sealed class TableLookupWriter : IIncrementalGenerator
{
    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        // Yields plain text, so the output step can be skipped when an edit leaves that text
        // equal, although this selection reruns whenever the compilation changes.
        var code = context.CompilationProvider.Select((compilation, _) => compilation.AssemblyName switch
        {
            "Tables" => WriteTableList(compilation),
            "Client" => WriteLookups(compilation),
            _ => null,
        });
        context.RegisterSourceOutput(code, (output, text) =>
        {
            if (text != null) output.AddSource("Tables.g.cs", text);
        });
    }

    private static string WriteTableList(Compilation compilation) => $$"""
        namespace Tables;

        partial class TableKinds
        {
            public static readonly IReadOnlyList<TableKind> All =
            [
        {{string.Concat(FindRecordClasses(compilation).Select(record => $"        TableKind.Of<{record.Name}>({record.Name}.FILE_PATH),\n"))}}    ];
        }
        """;

    private static string WriteLookups(Compilation compilation)
    {
        var code = new StringBuilder("#nullable enable\nnamespace Client;\n\npartial class TableManager\n{\n");
        foreach (var record in FindRecordClasses(compilation))
        {
            // Drops the first five characters without checking them, so a class named TableItem
            // would get GetItemList and GetItemByID.
            var (row, name) = (record.Name, record.Name.Substring("Table".Length));
            // Single throws unless the class itself declares exactly one field named ID; inherited
            // fields don't count. Any type but string gives an int key.
            var key = record.GetMembers("ID").OfType<IFieldSymbol>().Single().Type.SpecialType == SpecialType.System_String
                ? "string"
                : "int";
            // Each lookup returns null, rather than throwing, when set.Get returns null.
            code.Append($$"""
                    public List<{{row}}>? Get{{name}}List() => set.Get<{{row}}>()?.Rows;
                    public List<{{row}}>? Get{{name}}List(Predicate<{{row}}> condition) => Get{{name}}List()?.FindAll(condition);
                    public {{row}}? Get{{name}}ByID({{key}} id) => set.Get<{{row}}>()?.Find(id);
                    public {{row}}? Get{{name}}(Predicate<{{row}}> condition) => Get{{name}}List()?.Find(condition);


                """);
        }
        return code.Append("}\n").ToString();
    }

    /// <summary>Returns the record classes of all tables that have their own file, sorted by name.</summary>
    private static INamedTypeSymbol[] FindRecordClasses(Compilation compilation) =>
        [.. compilation.GlobalNamespace.GetNamespaceMembers().Single(space => space.Name == "Tables").GetTypeMembers()
            .Where(type => type.GetMembers("FILE_PATH").Length > 0).OrderBy(type => type.Name, System.StringComparer.Ordinal)];
}
