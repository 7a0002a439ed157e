/*
 * Reads the game's tables from the content folder, by cutting "Assets/" off each asset path, and
 * loads them strictly; a missing file is passed on as null for the loader to judge.
 */
namespace Tables.Tests;

/// <summary>Loads the data tables that the game ships with.</summary>
public static class ContentTables
{
    public static (TableSet Tables, List<TableError> Errors) LoadTables()
    {
        TableSet tables = new();
        return (tables, tables.LoadAll(ReadTableFile, strict: true));
    }

    public static string? ReadTableFile(TableKind kind)
    {
        string path = Path.Combine(ProjectContent.Folder, kind.AssetPath["Assets/".Length..]);
        return File.Exists(path) ? File.ReadAllText(path) : null;
    }
}
