namespace Tables.Tests;

public class ContentTablesTests
{
    [Fact]
    public void Every_table_loads_strictly_and_every_reference_holds()
    {
        (TableSet tables, List<TableError> errors) = ContentTables.Load();
        errors.AddRange(TableChecker.Check(tables));

        Assert.True(errors.Count == 0, string.Join('\n', errors));
    }
}
