namespace Tables;

/// <summary>An asset path that a table names, with its place.</summary>
public sealed record AssetReference(string Table, int Line, string Column, string Path);
