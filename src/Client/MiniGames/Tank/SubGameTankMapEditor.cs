/*
 * Lets a developer pick a tile from a palette and put it into the cells of a grid. OnStart loads
 * the tables and creates the palette, whose toggles store the choice in the three Current
 * properties. CreateEmptyMap builds the grid, and a click on a cell hands the current choice to
 * Item.ChangeState. CreateNewMap starts from such a grid and adds the base and the places where
 * tanks appear.
 */
using DefProto;
using MapItemType = DefProto.TankBattle.Types.MapItemType;

namespace Client;

/// <summary>
/// An editor in which developers create maps for the tank battle. They choose a tile, and click on the cells where they want it.
/// </summary>
public sealed partial class SubGameTankMapEditor : Component
{
    private const int PaletteColumns = 8;

    /// <summary>The horizontal and vertical distance between the buttons for choosing a tile.</summary>
    private static readonly Vector2 PaletteStep = new(360, 400);

    /// <summary>The scale of a tile's picture on its button.</summary>
    private static readonly Vector3 PreviewScale = new(200, 200, 1);

    /// <summary>
    /// The palette offers each of these shapes twice, first as a normal wall and then as an iron
    /// wall, in this order.
    /// </summary>
    private static readonly int[] Shapes =
    [
        SubGameTankMapItem.FullChunkState, SubGameTankMapItem.UpChunkState, SubGameTankMapItem.DownChunkState,
        SubGameTankMapItem.LeftChunkState, SubGameTankMapItem.RightChunkState, SubGameTankMapItem.LeftUpChunkState,
        SubGameTankMapItem.RightUpChunkState, SubGameTankMapItem.LeftDownChunkState, SubGameTankMapItem.RightDownChunkState,
    ];

    public SceneObject cellTemplate;
    public SceneObject buttonTemplate;

    /// <summary>
    /// The number of buttons created so far, which determines the place of the next one.
    /// </summary>
    private int buttons;

    /// <summary>
    /// The indices are the positions of the cells, from 1 to the width or height. The outermost
    /// entries stand for the border and stay null. The whole array is null while there is no map.
    /// </summary>
    [NotASetting]
    public Item?[,]? map { get; private set; }

    /// <summary>
    /// A new value takes effect when the next map is created. The existing cells don't change.
    /// </summary>
    public int MapWidth { get; set; } = 13;

    public int MapHeight { get; set; } = 13;

    /// <summary>What a click puts into a cell, such as a tile or a place where tanks appear.</summary>
    [NotASetting]
    public ItemType CurrentItemType { get; private set; } = ItemType.MapItem;

    [NotASetting]
    public MapItemType CurrentMapItemType { get; private set; } = MapItemType.None;

    [NotASetting]
    public int CurrentChunkState { get; private set; }

    public void AddMapItemButton(MapItemType tileType, int pieceMask)
    {
        var button = buttonTemplate.CopyTo(buttonTemplate.Parent);
        // Fills rows from left to right, starting at the template's own position. The tenth button
        // finds buttons = 9, so it goes to column 1 of row 1, which is 360 to the right and 400
        // down.
        button.Transform.LocalPosition += new Vector3(
            buttons % PaletteColumns * PaletteStep.X, -(buttons / PaletteColumns) * PaletteStep.Y, 0);
        buttons++;
        button.IsActive = true;
        button.Get<Toggle>()?.Changed.Add(isOn => OnItemSelectChange(isOn, ItemType.MapItem, tileType, pieceMask));
        // A type without a table row still gets a working button, but without a name or picture.
        if (TableManager.Instance.GetTankMapItemByID((int)tileType) is not { } row) return;
        button.GetBelow<TextInWorld>()?.Text = row.Name ?? "";
        if (CreatePreview(tileType, pieceMask) is not { } preview) return;
        preview.SetParent(button);
        preview.Transform.LocalPosition = new Vector3(0, 0, -1);
        preview.Transform.LocalScale = PreviewScale;
    }

    public void OnItemSelectChange(bool isOn, ItemType itemType, MapItemType tileType, int pieceMask)
    {
        // A toggle that is switched off is ignored, so it can't undo the choice of the one that
        // was switched on.
        if (isOn) (CurrentItemType, CurrentMapItemType, CurrentChunkState) = (itemType, tileType, pieceMask);
    }

    public void CreateEmptyMap()
    {
        ClearMap();
        // The two extra columns and rows let the cells be addressed by their positions, which
        // start at 1.
        map = new Item?[MapWidth + 2, MapHeight + 2];
        for (var x = 1; x <= MapWidth; x++)
            for (var y = 1; y <= MapHeight; y++) map[x, y] = CreateCell(x, y);
        if (World.Visuals.MainCamera is not { } camera) return;
        // The middle of 13 columns is (13 + 1) / 2 = 7. The camera aims 5.5 below the middle row,
        // which leaves space under the grid.
        camera.Transform.Position = new Vector3((MapWidth + 1) * 0.5f, (MapHeight + 1) * 0.5f - 5.5f, camera.Transform.Position.Z);
        camera.HalfHeight = MapWidth;
    }

    public void ClearMap()
    {
        if (map is null) return;
        // Also visits the null entries of the border, hence the conditional access to the cell.
        foreach (var cell in map)
        {
            Util.DestroySceneObject(cell?.showGo);
            Util.DestroySceneObject(cell?.hostGo);
        }
        map = null;
    }

    /// <summary>Creates a map with the base, the wall around it, and the places where tanks appear.</summary>
    public void CreateNewMap()
    {
        // The width must be at least 5 and the height at least 2, because the cells from middle -
        // 2 to middle + 2 and the second row are used below.
        CreateEmptyMap();
        // With 13 columns this is 7. With an even number it is the column left of the centre, such
        // as 6 of 12.
        var middle = (MapWidth + 1) / 2;
        PlaceTile(middle, 1, MapItemType.Bastion, SubGameTankMapItem.FullChunkState);
        // Five cells enclose the base on the left, on the right and above. Each gets only the
        // pieces on the side next to the base, so the wall is half a cell thick.
        PlaceTile(middle - 1, 1, MapItemType.Wall, SubGameTankMapItem.RightChunkState);
        PlaceTile(middle - 1, 2, MapItemType.Wall, SubGameTankMapItem.RightDownChunkState);
        PlaceTile(middle + 1, 1, MapItemType.Wall, SubGameTankMapItem.LeftChunkState);
        PlaceTile(middle + 1, 2, MapItemType.Wall, SubGameTankMapItem.LeftDownChunkState);
        PlaceTile(middle, 2, MapItemType.Wall, SubGameTankMapItem.DownChunkState);
        PlaceSpawnPoint(middle - 2, 1, ItemType.player1BornPos);
        PlaceSpawnPoint(middle + 2, 1, ItemType.player2BornPos);
        PlaceSpawnPoint(1, MapHeight, ItemType.enemy1BronPos);
        PlaceSpawnPoint(middle, MapHeight, ItemType.enemy2BronPos);
        PlaceSpawnPoint(MapWidth, MapHeight, ItemType.enemy3BronPos);
    }

    /// <summary>Does nothing, because maps can't be stored in files yet.</summary>
    public void Import() { }

    /// <summary>Does nothing, because maps can't be stored in files yet.</summary>
    public void Save() { }

    protected override void OnStart()
    {
        // The buttons need the tables for their names and prefabs, so this has to come first.
        TableManager.Instance.LoadTables();
        foreach (var kind in new[] { MapItemType.None, MapItemType.Bastion, MapItemType.Ice, MapItemType.Forest, MapItemType.River })
            AddMapItemButton(kind, SubGameTankMapItem.FullChunkState);
        foreach (var shape in Shapes) AddMapItemButton(MapItemType.Wall, shape);
        foreach (var shape in Shapes) AddMapItemButton(MapItemType.IronWall, shape);
    }

    /// <summary>
    /// Returns null if the type has no object to show. The tile's data gets only the piece mask, as
    /// the prefab already depends on the type.
    /// </summary>
    private static SceneObject? CreatePreview(MapItemType tileType, int pieceMask)
    {
        var preview = SubGameTankBattle.CreateItem(tileType);
        preview?.Get<SubGameTankMapItem>()?.SetData(new TankBattle.Types.MapItem { ChunkState = pieceMask });
        return preview;
    }

    private Item CreateCell(int x, int y)
    {
        var host = cellTemplate.CopyTo(cellTemplate.Parent);
        host.IsActive = true;
        host.Transform.Position = new Vector3(x, y, 0);
        var cell = new Item(host, new Vector2(x, y));
        // The choice is read at the time of the click, so a cell follows the palette even after it
        // was created.
        host.Get<SubGameTankMapEditorItem>()?.OnClick = () => cell.ChangeState(CurrentItemType, CurrentMapItemType, CurrentChunkState);
        return cell;
    }

    /// <summary>
    /// Needs an existing map and a position inside the border, because the other entries are null.
    /// </summary>
    private void PlaceTile(int x, int y, MapItemType tileType, int pieceMask) =>
        map![x, y]!.ChangeState(ItemType.MapItem, tileType, pieceMask);

    private void PlaceSpawnPoint(int x, int y, ItemType spawnPointType)
    {
        map![x, y]!.ChangeState(spawnPointType, MapItemType.None, 0);
        // Locking comes last, since ChangeState ignores locked cells. From then on, clicks can't
        // overwrite the place.
        map[x, y]!.Lock();
    }
}
