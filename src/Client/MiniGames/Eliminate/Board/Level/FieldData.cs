namespace Mellowfig.Scripts.Level;

/// <summary>The layout of one match-three board.</summary>
public sealed class FieldData
{
    private const int DefaultSize = 9;

    public int subLevel;
    public int maxRows = DefaultSize;
    public int maxCols = DefaultSize;

    /// <summary>Whether the pieces keep their colours when no move is left.</summary>
    public bool noRegenLevel;

    /// <summary>The squares row by row, starting at the upper left.</summary>
    public SquareBlocks[] levelSquares = [];

    /// <summary>Largest number of layers on any square, or 0 until they have been counted.</summary>
    public int layers;
    public bool switchSublevelNoMatch;

    public FieldData DeepCopy()
    {
        var copy = (FieldData)MemberwiseClone();
        copy.levelSquares = [.. levelSquares.Select(square => square.DeepCopy())];
        return copy;
    }

    /// <summary>Converts squares in the older format, with one block and one obstacle each, to layers.</summary>
    public void ConvertToLayered()
    {
        if (layers != 0) return;
        foreach (var square in levelSquares)
        {
            if (square.blocks.Count == 0 && square.block != SquareTypes.NONE)
            {
                square.blocks.Add(new SquareTypeLayer(SquareTypes.EmptySquare));
                AddLayers(square, square.block, square.blockLayer);
                AddLayers(square, square.obstacle, square.obstacleLayer);
            }
            layers = Math.Max(layers, square.blocks.Count);
        }
    }

    /// <summary>Reads the layout of a board from a level file. Squares that the file doesn't mention have no blocks.</summary>
    internal static FieldData Read(ContentNode node, AssetFile file)
    {
        var field = new FieldData
        {
            maxRows = node.Read(file, "rows", 8),
            maxCols = node.Read(file, "cols", 8),
            noRegenLevel = node.Read(file, "neverMixes", false),
            switchSublevelNoMatch = node.Read(file, "endsWithoutMoves", false),
        };
        field.levelSquares = new SquareBlocks[field.maxRows * field.maxCols];
        for (var i = 0; i < field.levelSquares.Length; i++)
            field.levelSquares[i] = new SquareBlocks
            {
                position = new Vector2(i % field.maxCols, i / field.maxCols), enterSquare = i < field.maxCols
            };
        foreach (var child in node.Children)
        {
            var at = child.Read(file, "at", new Vector2(-1));
            if (at.X < 0 || at.Y < 0 || at.X >= field.maxCols || at.Y >= field.maxRows) file.ReportError(child, "there is no such square.");
            else if (child.Name == "hole") field.levelSquares[(int)at.Y * field.maxCols + (int)at.X].block = SquareTypes.NONE;
            else field.levelSquares[(int)at.Y * field.maxCols + (int)at.X].Read(child, file);
        }
        return field;
    }

    private static void AddLayers(SquareBlocks square, SquareTypes type, int count)
    {
        if (type < SquareTypes.SugarSquare) return;
        for (var i = 0; i < count; i++) square.blocks.Add(new SquareTypeLayer(type));
    }
}
