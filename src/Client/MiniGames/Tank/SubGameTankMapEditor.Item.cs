/*
 * Keeps what one cell of the edited map contains, together with the object that shows it. The
 * contents change only through ChangeState, which a click or the editor's own placing methods
 * call, and which does nothing once Lock has been called.
 */
using MapItemType = DefProto.TankBattle.Types.MapItemType;

namespace Client;

public sealed partial class SubGameTankMapEditor
{
    public enum ItemType
    {
        player1BornPos,
        player2BornPos,
        enemy1BronPos,
        enemy2BronPos,
        enemy3BronPos,
        MapItem,
    }

    /// <summary>A cell of the map in the map editor.</summary>
    public sealed class Item(SceneObject host, Vector2 pos)
    {
        private const string Background = "BG";

        public ItemType Type { get; private set; } = ItemType.MapItem;

        public MapItemType MapType { get; private set; } = MapItemType.None;

        /// <summary>
        /// The mask of the pieces that a wall consists of, as passed on to the preview tile.
        /// </summary>
        public int ChunkState { get; private set; }

        public Vector2 Pos => pos;

        /// <summary>The tile that is visible in the cell.</summary>
        public SceneObject? showGo { get; private set; }

        public SceneObject hostGo => host;

        public bool isLock { get; private set; }

        public void ChangeState(ItemType itemType, MapItemType tileType, int pieceMask)
        {
            if (isLock) return;
            (Type, MapType, ChunkState) = (itemType, tileType, pieceMask);
            // The cell returns to its empty look first, so it is right even if no new preview
            // follows.
            if (showGo is not null)
            {
                Util.DestroySceneObject(showGo);
                showGo = null;
                host.Find(Background)?.IsActive = true;
            }
            // Places where tanks appear get no preview. Only their Type tells them apart from an
            // empty cell.
            if (itemType != ItemType.MapItem || CreatePreview(tileType, pieceMask) is not { } preview) return;
            host.Find(Background)?.IsActive = false;
            preview.SetParent(host);
            preview.Transform.LocalPosition = new Vector3(0, 0, 10);
            showGo = preview;
        }

        /// <summary>Prevents any further changes to the cell.</summary>
        public void Lock() => isLock = true;
    }
}
