/*
 * Creates the objects that decorate a square, as children of it. Walls also affect the game:
 * AddWall records them in directionRestriction on both sides, and the neighbour lookups then treat
 * the squares as separated. Arrows, teleports and spawners go through CreateObjectOnSquare, which
 * turns their offsets with the direction of falling. CreateArrow also marks the squares where
 * pieces leave the board.
 */
using Mellowfig.Scripts.Effects;
using Mellowfig.Scripts.TargetScripts;

namespace Mellowfig.Scripts.Blocks;

/// <summary>Shows the walls, arrows, teleports and spawners of a square on the match-three board.</summary>
public partial class Square
{
    private const float WallOffset = 0.6f;

    public Sprite? borderSprite;
    public Sprite? separatorSprite;
    public Template? teleportEffect;

    /// <summary>Shown above squares where special pieces can enter the board.</summary>
    public Template? dispenserSpawner;

    private SceneObject? spawnerObject;

    public TeleportDirector? teleport { get; private set; }

    /// <summary>The direction in which pieces fall, in degrees. 0 means straight down.</summary>
    internal float DirectionAngle =>
        IsSameDirection(direction, Right) ? 90 : IsSameDirection(direction, Up) ? 180 : IsSameDirection(direction, Left) ? 270 : 0;

    /// <summary>Adds a wall between this square and neighbours where pieces fall in the opposite direction.</summary>
    public void SetBorderDirection()
    {
        if (IsNone()) return;
        // Checking only right and below is enough to cover each pair once when all squares are
        // processed. The lookup returns null behind an existing wall, so no second one is added.
        if (GetNeighborRight() is { } right && !right.IsNone() && IsSameDirection(right.direction, -direction))
            AddWall(Right, borderSprite, 1);
        if (GetNeighborBottom() is { } below && !below.IsNone() && IsSameDirection(below.direction, -direction))
            AddWall(Down, borderSprite, 1);
    }

    /// <summary>Adds this square's walls from the level's data.</summary>
    public void SetSeparators()
    {
        // The squares are stored row by row: with 9 columns, row 2 and column 3 give index 21.
        if (field?.fieldData?.levelSquares[row * field.fieldData.maxCols + col].separatorIndexes is not { } walls) return;
        // The order must match that of separatorIndexes, which can have at most four entries.
        ReadOnlySpan<Vector2> sides = [Left, Right, Up, Down];
        for (var i = 0; i < walls.Length; i++)
            if (walls[i]) AddWall(sides[i], separatorSprite, 2);
    }

    /// <summary>Draws the edge of the board on the sides where this square has no neighbour.</summary>
    public void SetOutline()
    {
        // A side with a wall counts as having no neighbour in the lookup below, so the result
        // depends on whether walls were added before.
        if (IsNone() || SubGameEliminate.Load<Template>("Border.prefab") is not { } border) return;
        foreach (var (side, angle) in (ReadOnlySpan<(Vector2, float)>)[(Down, 90), (Up, -90), (Left, 0), (Right, 180)])
            if (GetNeighbor(side) is not { } beside || beside.IsNone())
                border.CreateObject(Object).Transform.LocalAngles = new Vector3(0, 0, angle);
    }

    private void SetSquareRestriction(Vector2 dir, bool neibhour = false)
    {
        directionRestriction.Add(dir);
        // The lookup must ignore restrictions, because the one just added would hide the
        // neighbour. The flag stops the neighbour from calling back endlessly.
        if (!neibhour) GetNeighbor(dir, considerRestrictions: false)?.SetSquareRestriction(-dir, neibhour: true);
    }

    private void AddWall(Vector2 side, Sprite? sprite, int drawingOrder)
    {
        var wall = new SceneObject("wall");
        wall.SetParent(Object);
        wall.Transform.LocalPosition = new Vector3(side * WallOffset, -0.05f);
        wall.Transform.LocalAngles = new Vector3(0, 0, side.X == 0 ? 0 : 90);
        var picture = wall.Add<SpriteInWorld>();
        (picture.Sprite, picture.Order) = (sprite, drawingOrder);
        // Blocks the way even if the sprite is null and nothing is visible.
        SetSquareRestriction(side);
    }

    /// <summary>Shows arrows where pieces enter or leave the board sideways or upwards, and where ingredients leave it.</summary>
    private void PlaceArrows()
    {
        var isTurned = !IsSameDirection(direction, Down);
        // Squares where pieces fall straight down need arrows only if the level has ingredients to
        // bring to the bottom.
        if (IsNone() || enterSquare is null || !isTurned && Manager.levelData?.IsTargetByActionExist(CollectingTypes.ReachBottom) != true)
            return;
        if (IsBottom()) CreateArrow(isEnterPoint);
        else if (isTurned && isEnterPoint) CreateArrow(marksEntry: true);
    }

    private void CreateArrow(bool marksEntry)
    {
        // Only a real exit counts as the bottom row. At a teleport, pieces continue elsewhere.
        if (teleportDestination is null && teleportOrigin is null && !marksEntry) bottomRow = true;
        CreateObjectOnSquare(
            SubGameEliminate.Load<Template>("Prefabs/Arrow.prefab"), new Vector3(0, marksEntry ? 2 : -0.5f, -0.3f), DirectionAngle);
    }

    private void CreateTeleports()
    {
        if (teleportDestination is null && teleportOrigin is null) return;
        // A square that receives pieces has its effect turned by 180 degrees, which also moves it
        // from the lower to the upper edge.
        teleport = CreateObjectOnSquare(
            teleportEffect, new Vector3(0, -0.92f, -0.1f), DirectionAngle + (teleportOrigin is null ? 0 : 180))?.Get<TeleportDirector>();
        teleport?.SetTeleport(teleportDestination is not null && teleportOrigin is null);
        CreateArrow(teleportOrigin is not null);
    }

    private void CreateSpawner()
    {
        if (SpawnerType is { SpawnersType: not Spawners.None })
            spawnerObject = CreateObjectOnSquare(dispenserSpawner, new Vector3(0, 1.6f, -0.1f), 0);
    }

    private void PlaySpawnAnimation() => spawnerObject?.Get<Animator>()?.SetTrigger("spawn");

    private SceneObject? CreateObjectOnSquare(Template? template, Vector3 position, float angle)
    {
        if (template?.CreateObject(Object) is not { } instance) return null;
        var rotation = Angle.ToRotation(new Vector3(0, 0, angle));
        instance.Transform.LocalRotation = rotation;
        // The offset is turned too, so an exit arrow at (0, -0.5) lands at (0.5, 0) when pieces
        // fall to the right.
        instance.Transform.LocalPosition = Vector3.Transform(position, rotation);
        return instance;
    }
}
