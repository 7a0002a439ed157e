/*
 * Gives TableChecker one small faulty table at a time and expects exactly one error, with file,
 * line and column. The cases cover references to missing rows, also from within dictionaries and
 * nested lists, repeated IDs, and a bundle folder that an earlier row already covers.
 */
namespace Tables.Tests;

public class TableCheckerTests
{
    [Theory]
    [InlineData("Gift", """[{"ID": 100001, "ItemID": 5}]""", "ItemID: no row of Item has ID 5")]
    [InlineData("Boat_Zone", """[{"ID": 1, "PropsDrop": {"9": 1}}]""", "PropsDrop: no row of Boat_Props has ID 9")]
    [InlineData("PetRelation", """[{"ID": 1, "NormalIdle": [[77, 1]]}]""", "NormalIdle: no row of PetActions has ID 77")]
    [InlineData("BridgeRace_Props", """[{"ID": 1, "Buff": 3}]""", "Buff: no row of BridgeRace_Buff has Type 3")]
    [InlineData("Strings", """[{"ID": 1}, {"ID": 1}]""", "ID: 1 stands twice, look-ups find the first row only")]
    [InlineData(
        "Bundle",
        """[{"ID": 1, "Name": "a", "Dir": "Assets/UI"}, {"ID": 2, "Dir": "Assets/UI/Boat"}]""",
        "Dir: is served by a, which stands before it")]
    public void Missing_or_unreachable_table_row_is_reported(string table, string text, string error)
    {
        TableSet tables = new();
        // All other tables are empty, so every reference from the tested table leads nowhere.
        tables.LoadAll(kind => kind.Name == table ? text : "[]");

        Assert.Equal($"{table}.json:1: {error}", Assert.Single(TableChecker.Check(tables)).ToString());
    }
}
