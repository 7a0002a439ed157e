namespace Tables;

/// <summary>A mistake in a table's file. Line 0 stands for the whole file.</summary>
public sealed record TableError(string Table, int Line, string? Key, string Message)
{
    public override string ToString() => $"{Table}.json:{Line}: {(Key is null ? "" : Key + ": ")}{Message}";
}
