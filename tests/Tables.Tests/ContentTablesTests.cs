/*
 * Checks the shipped tables in two ways. The first test loads them strictly through ContentTables
 * and adds what TableChecker finds. The second reads the raw JSON again and looks for texts that
 * were probably copied from another row. Both collect their errors over all tables before they
 * assert, so one run shows everything.
 */
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Tables.Tests;

public partial class ContentTablesTests
{
    /// <summary>Columns in which several rows may have the same text.</summary>
    private static readonly HashSet<string> SharedColumns =
    [
        "Billiards_Cue.Quality", "Billiards_Gift.Group", "Bundle.Name", "FishIO_Props.TakeAudioPath", "Gift.ParentSceneObject",
        "MatchThree_Gift.Group", "ParkourChunk.PreafabPath", "PetActions.AudioPath", "PetActions.TriggerName",
        "Qualifying_DanRewards.DanIcon", "Qualifying_DanRewards.DanName", "Qualifying_DanRewards.HeadFrame",
        "Qualifying_DanRewards.RewardIcon", "Qualifying_DanRewards.RewardName", "Quorvath.Group", "Recharge.Platform",
        "RechargeChannel.Platform", "SceneInfo.ServerType", "SceneInfo.UName", "TankBattleGift.Group", "TankBattleTanks.Icon",
    ];

    [Fact]
    public void Every_table_loads_without_errors_and_has_valid_references()
    {
        (TableSet tables, List<TableError> errors) = ContentTables.LoadTables();
        errors.AddRange(TableChecker.Check(tables));

        Assert.True(errors.Count == 0, string.Join('\n', errors));
    }

    [Fact]
    public void No_two_rows_of_a_table_have_the_same_name_or_picture()
    {
        List<string> errors = [];
        foreach (TableKind kind in TableKinds.All)
        {
            using JsonDocument table = JsonDocument.Parse(ContentTables.ReadTableFile(kind)!);
            List<JsonElement> rows = [.. table.RootElement.EnumerateArray()];
            // The first property of a row counts as its number, whatever its name is.
            HashSet<string> numbers = [.. rows.Select(row => row.EnumerateObject().First().Value.ToString())];
            // Only cells that are texts themselves are examined, not texts within lists or
            // objects. Shared columns are left out of both checks below.
            var cells =
                from row in rows
                from cell in row.EnumerateObject()
                where cell.Value.ValueKind == JsonValueKind.String && !SharedColumns.Contains($"{kind.Name}.{cell.Name}")
                select (Row: row.EnumerateObject().First().Value.ToString(), Column: cell.Name, Text: cell.Value.GetString()!);
            errors.AddRange(
                from same in cells.Where(cell => cell.Text.Length > 0).GroupBy(cell => (cell.Column, cell.Text))
                where same.Count() > 1
                select $"{kind.Name}.{same.Key.Column}: {same.Key.Text} belongs to {string.Join(", ", same.Select(cell => cell.Row))}.");
            // A name that ends in the number of another row is suspicious. If row 11 has
            // "Icon_12.png" and a row 12 exists, it is reported; without a row 12 it is accepted.
            errors.AddRange(
                from cell in cells
                let number = NumberInName().Match(cell.Text).Groups[1].Value
                where number != cell.Row && numbers.Contains(number)
                select $"{kind.Name}.{cell.Column}: {cell.Row} has {cell.Text}, which belongs to {number}.");
        }
        Assert.True(errors.Count == 0, string.Join('\n', errors));
    }

    /// <summary>
    /// Finds digits after an underscore at the end of a text, with or without a file extension: 12
    /// in both "Icon_12" and "Icon_12.png".
    /// </summary>
    [GeneratedRegex(@"_(\d+)(\.\w+)?$")]
    private static partial Regex NumberInName();
}
