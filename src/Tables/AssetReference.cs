namespace Tables;

/// <summary>An asset path in a table, and its position in the table's file.</summary>
public sealed record AssetReference(string Table, int Line, string Column, string Path);
