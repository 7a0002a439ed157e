using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>A match-three board with its squares and pieces.</summary>
public sealed partial class FieldBoard : Component
{
    private const int FirstSpecialColor = 11;
    private const float HalfSquare = 0.5f;

    public Template squarePrefab;

    /// <summary>Sprite for every second square, which gives the board its pattern.</summary>
    public Sprite? squareSprite1;
    public float squareWidth = 1.2f;
    public float squareHeight = 1.2f;

    /// <summary>Position of the upper left square, relative to the board.</summary>
    public Vector2 firstSquarePosition = new(-4.2f, 4.2f);

    /// <summary>The squares row by row, starting at the upper left.</summary>
    public Square[] squaresArray { get; private set; } = [];

    public FieldData? fieldData { get; internal set; }

    /// <summary>Number of squares at which new pieces enter the board.</summary>
    public int enterPoints { get; private set; }

    internal bool IngredientsByEditor { get; private set; }

    /// <summary>Y coordinate of the board's upper edge in the world.</summary>
    internal float Ceiling { get; private set; }

    private static LevelManager Manager => LevelManager.Instance!;

    /// <summary>Creates the squares, determines how pieces fall, and fills the board.</summary>
    public void CreateField()
    {
        var plan = fieldData!;
        squaresArray = new Square[plan.maxRows * plan.maxCols];
        for (var i = 0; i < squaresArray.Length; i++) CreateSquare(i % plan.maxCols, i / plan.maxCols);
        Ceiling = Transform.Position.Y + firstSquarePosition.Y + squareHeight * HalfSquare;
        foreach (var square in squaresArray)
        {
            var block = plan.levelSquares[square.row * plan.maxCols + square.col];
            if (block.Top.squareType is not (SquareTypes.NONE or SquareTypes.EmptySquare) || block.block >= SquareTypes.SugarSquare)
                square.SetType(block);
        }
        foreach (var square in squaresArray)
        {
            square.SetBorderDirection();
            square.SetTeleports();
            square.SetOutline();
            square.SetSeparators();
        }
        foreach (var square in squaresArray) square.enterSquare = GetEnterPoint(square);
        enterPoints = squaresArray.Count(square => square.isEnterPoint);
        foreach (var square in squaresArray) square.SetDirection();
        SetOrderInSequence();
        GroupSquaresByDirection();
        GenerateNewItems(falling: false);
        StartRoutine(DeleteMatches());
        if (Manager.levelData!.enableMarmalade) CreateMarmalade();
    }

    /// <summary>Returns all pieces to the pool, so that the next board can use them.</summary>
    internal void Close()
    {
        // Disable the board first. Otherwise, new pieces would fill the empty squares.
        Object.IsActive = false;
        foreach (var item in GetItems()) item.RemoveFromBoard();
    }

    protected override void OnStep()
    {
        foreach (var square in squaresArray) square.Item?.UpdateDetect();
    }

    private void CreateSquare(int col, int row)
    {
        var plan = fieldData!;
        var cell = plan.levelSquares[row * plan.maxCols + col];
        var square = squarePrefab.CreateObject(Object).Get<Square>()!;
        squaresArray[row * plan.maxCols + col] = square;
        square.Transform.LocalPosition = new Vector3(
            firstSquarePosition.X + col * squareWidth, firstSquarePosition.Y - row * squareHeight, 0);
        var renderer = square.Get<SpriteInWorld>();
        if ((col + row) % 2 == 1) renderer?.Sprite = squareSprite1;
        (square.field, square.row, square.col, square.type, square.direction) = (this, row, col, SquareTypes.EmptySquare, cell.direction);
        square.isEnterPoint = cell.enterSquare;
        square.SpawnerType = cell.spawners.FirstOrDefault();
        square.isSpawnerPoint = square.SpawnerType is { SpawnersType: not Spawners.None };
        square.teleportDestinationCoord = cell.teleportCoordinatesLinked;
        if ((cell.blocks.Count == 0 || cell.Top.squareType != SquareTypes.NONE) && cell.block != SquareTypes.NONE) return;
        renderer?.Enabled = false;
        square.type = SquareTypes.NONE;
    }

    /// <summary>Fills the empty squares with pieces, whose colours come from the server, the level or the random seed.</summary>
    private void GenerateNewItems(bool falling)
    {
        var level = Manager.levelData!;
        IngredientsByEditor = fieldData!.levelSquares.Any(cell => cell.item?.ItemType == ItemsTypes.INGREDIENT)
            || level.targetName.Contains("Ingredients")
            || !level.SpawnerExits;
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is not { } game) return;
        foreach (var square in squaresArray)
        {
            if (square.IsNone() || !square.CanGoInto() || square.Item is not null) continue;
            var color = game.GetColor(square.col, square.row);
            var kind = color >= FirstSpecialColor ? ItemsTypes.MULTICOLOR : ItemsTypes.NONE;
            var placed = falling ? null : fieldData.levelSquares[square.row * fieldData.maxCols + square.col].item;
            if (square.GenItem(falling, kind, color == -1 && placed is not null ? placed.Color : color, placed, noAnim: true)
                is not { } piece)
                continue;
            (piece.tutorialItem, piece.itemForEditor) = (placed is not null, placed);
        }
    }
}
