/*
 * Builds the tank map editor in a test client, starts a new map and clicks cells through their own
 * click handlers. The checks follow a tile as it is refused on a tank's start cell, placed on an
 * ordinary cell and then replaced by another kind.
 */
using ItemType = Client.SubGameTankMapEditor.ItemType;
using MapItemType = DefProto.TankBattle.Types.MapItemType;

namespace Client.Tests.MiniGames;

public sealed class TankMapEditorTests
{
    [Fact]
    public void Tiles_can_be_placed_on_a_new_map_except_where_tanks_start()
    {
        using var client = new TestClient();
        var editor = client.World.Assets.Find<Template>(
            "Assets/GameRes/Scene/TankMapEditor/TankMapEditor")!.CreateObject().GetBelow<SubGameTankMapEditor>()!;
        client.Run();
        Assert.Equal(23, editor.buttonTemplate.Parent!.GetAllBelow<Toggle>().Count);
        editor.CreateNewMap();
        Assert.Equal(MapItemType.Bastion, editor.map![7, 1]!.MapType);

        editor.OnItemSelectChange(true, ItemType.MapItem, MapItemType.Wall, SubGameTankMapItem.LeftChunkState);
        ClickCell(5, 1);
        // The click has changed nothing: the cell is still the start position of player 1 and
        // shows no object.
        Assert.Equal((ItemType.player1BornPos, null), (editor.map[5, 1]!.Type, editor.map[5, 1]!.showGo));
        ClickCell(3, 3);
        // Keep the wall's object, because the second click puts another one in showGo and the old
        // one must then be dead.
        var first = editor.map[3, 3]!.showGo!;
        Assert.Equal(8, first.Get<SubGameTankMapItem>()!.Chunks!.Count(chunk => chunk.IsActive));
        editor.OnItemSelectChange(true, ItemType.MapItem, MapItemType.River, SubGameTankMapItem.FullChunkState);
        ClickCell(3, 3);
        client.Run();
        Assert.False(first.IsAlive());
        Assert.Equal("River", editor.map[3, 3]!.showGo!.Name);

        void ClickCell(int x, int y) => editor.map![x, y]!.hostGo.Get<SubGameTankMapEditorItem>()!.OnClick!();
    }
}
