/*
 * Builds the field when a level begins and then keeps its tiles in step with the server.
 * CreateGame empties the scene through ClearGame, lets CreateMap place the border and the tiles,
 * and fits the camera to the result. Later pushes reach OnMapUpdate, which finds each tile by its
 * uid and either gives it new data or replaces its object. FindParentObjects has to run before
 * that, as it does in Init, because new tiles are attached to the roots it looks up. The static
 * helpers for directions, rounding and positions are also used by the bullets.
 */
using DefProto;
using ItemType = DefProto.TankBattle.Types.MapItemType;

namespace Client;

/// <summary>Creates the field of a tank battle, with its tiles and the border around them.</summary>
public sealed partial class SubGameTankBattle
{
    private const string BaseExplosionFXPath = Folder + "Tank/StrikeBase";
    private const string BaseExplosionAudioPath = Folder + "Sound/BaseExplosion.wav";

    /// <summary>
    /// The border walls have no uid from the server, so they are kept here instead of in
    /// _allMapItemDict. ClearGame needs this list to find them again.
    /// </summary>
    private readonly List<SceneObject> _airWalls = [];
    /// <summary>
    /// The tiles of the current level by the uid that the server gave them. Border walls are not
    /// included.
    /// </summary>
    private readonly Dictionary<long, SubGameTankMapItem> _allMapItemDict = [];
    private SceneObject? _playerRoot;
    private SceneObject? _enemyRoot;
    private SceneObject? _mapRoot;
    private SceneObject? _bulletRoot;
    private SceneObject? _propRoot;

    /// <summary>
    /// The number of columns inside the border. They have the x positions 1 to MapWidth, while the
    /// border stands at 0 and MapWidth + 1.
    /// </summary>
    public int MapWidth { get; private set; }

    public int MapHeight { get; private set; }

    /// <summary>A place where enemies appear. Enemies that get outside the field are moved back here.</summary>
    public Vector3 EnemyBornPos { get; private set; }

    /// <summary>
    /// Returns null for a uid that has no tile in the current level.
    /// </summary>
    public SubGameTankMapItem? GetMapItem(long tileUid) => _allMapItemDict.GetValueOrDefault(tileUid);

    /// <summary>
    /// Returns null if the table has no row or no prefab for the type, or if loading gives nothing.
    /// The caller still has to set the parent, the position and the data.
    /// </summary>
    public static SceneObject? CreateItem(ItemType itemType) =>
        TableManager.Instance.GetTankMapItemByID((int)itemType)?.Prefab is { } path ? ResourceManager.Instance.LoadSceneObject(path) : null;

    /// <summary>Converts the direction in which a tank or bullet faces to a vector.</summary>
    public static Vector3 FaceToForward(TankBattle.Types.FaceTo faceTo) => faceTo switch
    {
        TankBattle.Types.FaceTo.Ftdown => -Vector3.UnitY,
        TankBattle.Types.FaceTo.Ftleft => -Vector3.UnitX,
        TankBattle.Types.FaceTo.Ftright => Vector3.UnitX,
        _ => Vector3.UnitY,
    };

    /// <summary>Returns the rotation that makes a tank or bullet face in a direction. Their models point upwards by default.</summary>
    public static Quaternion FaceToRotation(TankBattle.Types.FaceTo faceTo) => Angle.Look(Vector3.UnitZ, FaceToForward(faceTo));

    /// <summary>
    /// Rounds to the nearest multiple of 0.5: 1.3 becomes 2.6, then 3, then 1.5. MathF.Round takes
    /// ties to the even number, so 1.25 becomes 2.5, then 2, then 1.
    /// </summary>
    public static float RoundToHalf(float f) => MathF.Round(f * 2) * 0.5f;

    public static Vector3 RoundToHalf(Vector3 vec) => new(RoundToHalf(vec.X), RoundToHalf(vec.Y), RoundToHalf(vec.Z));

    /// <summary>
    /// Rounds to the nearest multiple of 0.25: 3.3 becomes 13.2, then 13, then 3.25. Bullets use
    /// this to align the hole that they make in a wall.
    /// </summary>
    public static float RoundToQuarter(float value) => MathF.Round(value * 4) * 0.25f;

    /// <summary>
    /// Puts the position on the plane z = 0. A missing position becomes the origin, which is a
    /// corner of the border and not a cell of the field.
    /// </summary>
    internal static Vector3 ToVector3(DefProto.Vector2? position) => new(position?.X ?? 0, position?.Y ?? 0, 0);

    private void FindParentObjects()
    {
        var world = World.Current;
        _playerRoot = world.Find("Game/Player");
        _enemyRoot = world.Find("Game/Enemy");
        _mapRoot = world.Find("Game/Map");
        _bulletRoot = world.Find("Game/Bullet");
        _propRoot = world.Find("Game/Prop");
    }

    private void CreateGame(SCTankBattleInfoPush data)
    {
        // The old level must go first, because CreateMap only adds objects and would build the new
        // field on top of it.
        ClearGame();
        // Without a map or its size, the field stays empty and the camera stays where it is.
        if (data.Map is { Size: { } size } map)
        {
            CreateMap(map);
            FitCameraToField(size.X, size.Y);
        }
        // Lets the next sync updates run without waiting for their intervals. They still send only
        // what is marked with NeedSync.
        SyncBulletImmediate = SyncTankImmediate = true;
        FormTeamDataManager.Instance.TrackPointGameStart();
    }

    private void ClearGame()
    {
        foreach (var wall in _airWalls) Util.DestroySceneObject(wall);
        _airWalls.Clear();
        DestroyAll(_allMapItemDict);
        DestroyAll(_bulletsMap);
        removedBullets.Clear();
        _tankOwnBullet.Clear();
        DestroyAll(_tanksMap);
        DestroyAll(_propsMap);
        // Hides the message about waiting for the teammate, since a new level replaces the wait.
        WaittingNext(false);
    }

    private static void DestroyAll<T>(Dictionary<long, T> things) where T : Component
    {
        foreach (var thing in things.Values) Util.DestroySceneObject(thing);
        // Without this, lookups by id would still return the destroyed components.
        things.Clear();
    }

    /// <summary>Shows the whole field with its border. On a portrait screen, there is also room for the controls below the field.</summary>
    private static void FitCameraToField(float width, float height)
    {
        if (World.Current.Visuals.MainCamera?.Get<BoardView>() is not { } view) return;
        // With the border, the columns run from 0 to width + 1, so their middle is (width + 1) / 2
        // and their number is width + 2. A field of 13 by 13 gives the centre (7, 4.5) and the
        // size 15 by 15. Aiming 2.5 lower moves the field up on the screen.
        view.MoveToBoard(
            new Vector3((width + 1) * 0.5f, (height + 1) * 0.5f - 2.5f, view.Transform.Position.Z), new Vector2(width + 2, height + 2));
    }

    private void CreateMap(TankBattle.Types.Map map)
    {
        var (width, height) = (map.Size.X, map.Size.Y);
        // These two rows include the corners, so the loop for the sides runs only from 1 to height
        // and no corner gets two walls. A field of 13 by 13 needs 2 * 15 + 2 * 13 = 56 walls.
        for (var x = 0; x <= width + 1; x++)
        {
            CreateBorderTile(x, 0);
            CreateBorderTile(x, height + 1);
        }
        for (var y = 1; y <= height; y++)
        {
            CreateBorderTile(0, y);
            CreateBorderTile(width + 1, y);
        }
        foreach (var item in map.Items.Values) CreateTile(item);
        (MapWidth, MapHeight) = ((int)width, (int)height);
        EnemyBornPos = ToVector3(map.Enemy1BornPos);
    }

    private void CreateBorderTile(float x, float y)
    {
        if (CreateItem(ItemType.AirWall) is not { } wall) return;
        wall.SetParent(_mapRoot);
        wall.Transform.Position = new Vector3(x, y, 0);
        // A bullet reads the type from this data to recognise the border. It then reports that it
        // hit nothing, so the wall needs no uid.
        wall.Get<SubGameTankMapItem>()?.SetData(new TankBattle.Types.MapItem { ItemType = ItemType.AirWall });
        _airWalls.Add(wall);
    }

    private void CreateTile(TankBattle.Types.MapItem item)
    {
        if (CreateItem(item.ItemType) is not { } made) return;
        made.SetParent(_mapRoot);
        made.Transform.Position = ToVector3(item.Position);
        if (made.Get<SubGameTankMapItem>() is not { } tile) return;
        tile.SetData(item);
        _allMapItemDict[item.Uid] = tile;
    }

    private void OnMapUpdate(SCTankBattleMapPush data)
    {
        foreach (var (uid, item) in data.MapItems)
        {
            // An update only changes tiles that are already known. It can't add one with a new
            // uid.
            if (GetMapItem(uid) is not { } tile) continue;
            // If the type is the same, the object can stay and only its data changes, such as the
            // pieces left of a wall.
            if (tile.ItemData?.ItemType == item.ItemType)
            {
                tile.SetData(item);
                continue;
            }
            // This must come before the tile is destroyed, because the explosion takes its
            // position. It is shown once per change, since a base that is already destroyed is
            // handled by the branch above.
            if (item.ItemType == ItemType.DestroyBastion) ShowBaseExplosion(tile.Transform.Position);
            // CreateTile may return without adding a tile, so the old entry is removed here and
            // can't be left pointing to a destroyed object.
            _allMapItemDict.Remove(uid);
            Util.DestroySceneObject(tile);
            CreateTile(item);
        }
    }

    private static void ShowBaseExplosion(Vector3 position)
    {
        ShowEffect(BaseExplosionFXPath, position, 3000);
        PlatformCompatManager.Instance.Vibrate(0.5f, 0.8f);
        SoundManager.Instance.PlayEffectMusic(BaseExplosionAudioPath, volume: 0.8f);
    }

    /// <summary>
    /// The effect is not kept in any list. It is removed by its own timer, even if the level
    /// changes meanwhile.
    /// </summary>
    private static void ShowEffect(string path, Vector3 position, int milliseconds)
    {
        if (ResourceManager.Instance.LoadSceneObject(path) is not { } effect) return;
        effect.Transform.Position = position;
        effect.DestroyAfter(milliseconds);
    }
}
