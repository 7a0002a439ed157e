/*
 * Walks each tank battle map the way a tank could, to prove that no open cell is cut off. For each
 * row of the level table, the test floods outwards from the first player's birth place, then
 * compares the cells it reached with those a tank can stand on. CanTankPass decides both, so the
 * two sides agree on what blocks the way.
 */
using Tables;

namespace Server.Tests;

public sealed class TankMapTests
{
    [Fact]
    public void Every_tank_level_has_a_map_on_which_all_places_can_be_reached()
    {
        using var server = new TestServer();
        foreach (var level in server.Park.Tables.Get<TableTankBattleLevel>()!.Rows)
        {
            var map = TankMap.Read(level.MapFile!);
            var seen = new HashSet<(int X, int Y)> { GetCell(map.Record.Player1BornPos) };
            var open = new Queue<(int X, int Y)>(seen);
            while (open.TryDequeue(out var at))
                foreach (var next in new[] { (at.X + 1, at.Y), (at.X - 1, at.Y), (at.X, at.Y + 1), (at.X, at.Y - 1) })
                    if (CanTankPass(map, next) && seen.Add(next)) open.Enqueue(next);
            var places = new[] { map.Record.Player2BornPos, map.Record.Enemy1BornPos, map.Record.Enemy2BornPos, map.Record.Enemy3BornPos };
            // A birth place with a tile on it fails, even if a tank could pass that tile, as with
            // a brick wall.
            foreach (var born in places)
                Assert.DoesNotContain(map.Record.Items.Values, tile => GetCell(tile.Position) == GetCell(born));
            // Cells count from 1, so index 0 becomes (1, 1) and index TankMap.Size becomes (1, 2).
            var cells = Enumerable.Range(0, TankMap.Size * TankMap.Size).Select(at => (at % TankMap.Size + 1, at / TankMap.Size + 1));
            Assert.All(
                cells.Where(cell => CanTankPass(map, cell)),
                cell => Assert.True(seen.Contains(cell), $"{level.MapFile}: nobody gets to {cell}."));
        }
    }

    private static (int X, int Y) GetCell(DefProto.Vector2 position) => ((int)position.X, (int)position.Y);

    /// <summary>Brick walls don't block a tank, because it can shoot them away.</summary>
    private static bool CanTankPass(TankMap map, (int X, int Y) cell) =>
        cell.X is > 0 and <= TankMap.Size && cell.Y is > 0 and <= TankMap.Size
        && map.GetTileAt((cell.X - 1) * 4, (cell.Y - 1) * 4)?.ItemType is not (DefProto.TankBattle.Types.MapItemType.IronWall
            or DefProto.TankBattle.Types.MapItemType.River or DefProto.TankBattle.Types.MapItemType.Bastion);
}
