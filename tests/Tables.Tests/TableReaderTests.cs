/*
 * Tests how JSON text becomes typed tables and how mistakes in it are reported. A TableSet holds
 * one table per row type: Load fills a single one from a text, LoadAll asks a function for the
 * text of each, and Get returns the result, or null if loading failed. The texts are given inline,
 * so no files are needed.
 */
namespace Tables.Tests;

public class TableReaderTests
{
    /// <summary>
    /// Both rows share the ID 7 to show that a look-up returns the first one. The second lacks
    /// PropsDrop, which must then be null rather than empty.
    /// </summary>
    private const string Rows = """[{"ID": 7, "Name": "外海", "PropsDrop": {"1": 15, "3": 20}}, {"ID": 7, "Name": "again"}]""";

    [Theory]
    [InlineData(Rows)]
    [InlineData("\uFEFF" + Rows)]
    [InlineData("{\"v\":" + Rows + "}")]
    [InlineData("\uFEFF{\"v\":" + Rows + "}")]
    public void Table_can_be_read_with_or_without_a_wrapper_object(string text)
    {
        Table<TableBoat_Zone> zones = Load<TableBoat_Zone>(text);

        Assert.Equal(["外海", "again"], zones.Rows.Select(row => row.Name));
        Assert.Same(zones.Rows[0], zones.Find(7));
        Assert.Null(zones.Find(8));
        Assert.Equal(new Dictionary<int, int> { [1] = 15, [3] = 20 }, zones.Rows[0].PropsDrop);
        Assert.Null(zones.Rows[1].PropsDrop);
    }

    [Fact]
    public void Every_column_type_is_read()
    {
        // An unknown column is skipped here, together with its nested content, because the reading
        // is not strict. 9999999999 does not fit into 32 bits, and the absent ID falls back to 0.
        TableBundle bundle = Load<TableBundle>(
            """[{"Unknown": {"a": [1]}, "FormTeamNeedLoad": [20000001, 9999999999], "Name": null}]""").Rows[0];
        Assert.Equal([20000001, 9999999999], bundle.FormTeamNeedLoad!);
        Assert.Null(bundle.Name);
        Assert.Equal(0, bundle.ID);

        TablePetRelation relation = Load<TablePetRelation>(
            """[{"RelationValue": 2, "NormalIdle": [[3, 20], [5]], "Command": [["1", "50"]]}]""").Rows[0];
        Assert.Equal(2f, relation.RelationValue);
        Assert.Equal([[3, 20], [5]], relation.NormalIdle!);
        Assert.Equal([["1", "50"]], relation.Command!);

        // IDs can be texts and are case-sensitive: "A" must find the second row, not "a".
        Table<TableLabGroup> groups = Load<TableLabGroup>("""[{"ID": "a"}, {"ID": "A", "QualifyingShowEntry": 1}]""");
        Assert.Equal(1, groups.Find("A")!.QualifyingShowEntry);
    }

    [Theory]
    [InlineData("[\n{\"ID\": 1,\n \"Price\": \"many\"}]", "Gift.json:3: Price: must be a whole number")]
    [InlineData("[\n{\"ID\": 1, \"Following\": 1}]", "Gift.json:2: Following: must be true or false")]
    [InlineData("[\n{\"ID\": 1, \"Name\": \"\\ud800\"}]", "Gift.json:2: Name: ")]
    [InlineData("[\n{\"ID\": 1,\n \"Name\": \"cut", "Gift.json:3: Name: not valid JSON")]
    [InlineData("[{\"ID\": 1}] more", "Gift.json:1: ID: not valid JSON")]
    [InlineData("[{\"ID\": 1}, 2]", "Gift.json:1: a row must be an object")]
    [InlineData("{\"v\": 5}", "Gift.json:1: v: is not a list of rows")]
    [InlineData("", "Gift.json:1: not valid JSON")]
    public void Malformed_table_is_not_loaded_and_the_line_of_its_error_is_reported(string text, string error)
    {
        TableSet tables = new();

        // Only the gift table is malformed, so the others must still load, as the last assertion
        // checks for one of them.
        List<TableError> errors = tables.LoadAll(kind => kind.RowType == typeof(TableGift) ? text : "[]");

        // Just the beginning is compared, because the rest of some messages is left open, such as
        // the reason why half a surrogate pair is no valid text.
        Assert.StartsWith(error, Assert.Single(errors).ToString());
        Assert.Null(tables.Get<TableGift>());
        Assert.NotNull(tables.Get<TableVersion>());
    }

    [Fact]
    public void Strict_reading_finds_every_error_at_once()
    {
        TableSet tables = new();

        // Strict reading goes on after an error and also rejects unknown columns. "Id" is one of
        // them, because column names are case-sensitive.
        List<TableError> errors = tables.Load(
            TableKinds.GetByRowType<TableGift>(), "[{\"Id\": 1},\n{\"Name\": 5, \"Prise\": 3}]", strict: true);
        errors.AddRange(tables.Load(TableKinds.GetByRowType<TableAvatar>(), null, strict: true));

        Assert.Equal(
            [
                "Gift.json:1: Id: no such column", "Gift.json:2: Name: must be a text", "Gift.json:2: Prise: no such column",
                "Avatar.json:0: the file is missing"
            ],
            errors.Select(error => error.ToString()));
    }

    [Fact]
    public void Table_is_empty_before_loading_and_null_when_its_file_is_missing()
    {
        TableSet tables = new();
        Assert.Empty(tables.Get<TableGift>()!.Rows);

        // Without strict reading a missing file is no error. It shows only in the table being null
        // instead of empty.
        Assert.Empty(tables.LoadAll(_ => null));
        Assert.Null(tables.Get<TableGift>());
    }

    private static Table<T> Load<T>(string text)
        where T : class
    {
        TableSet tables = new();
        // Any reading error fails the test here, so the table below is known to exist.
        Assert.Empty(tables.Load(TableKinds.GetByRowType<T>(), text));
        return tables.Get<T>()!;
    }
}
