using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>One square in the layout of a match-three board.</summary>
public sealed class SquareBlocks
{
    private static readonly string[] Sides = ["left", "right", "up", "down"];

    /// <summary>The square's layers, starting with the lowest one.</summary>
    public List<SquareTypeLayer> blocks = [];
    public List<SingleSpawn> spawners = [];
    public SquareTypes block = SquareTypes.EmptySquare;
    public int blockLayer;
    public SquareTypes obstacle;
    public int obstacleLayer;
    public Vector2 position;

    /// <summary>Direction in which pieces fall from this square.</summary>
    public Vector2 direction = new(0, -1);

    /// <summary>Whether new pieces enter the board at this square.</summary>
    public bool enterSquare;

    /// <summary>Column and row of the square to which pieces are teleported from this one, or (-1, -1).</summary>
    public Vector2 teleportCoordinatesLinked = new(-1);
    public ItemForEditor? item;

    /// <summary>Whether there are walls on the square's left, right, upper and lower side, in this order.</summary>
    public bool[] separatorIndexes = new bool[4];

    /// <summary>The uppermost layer, or an empty one if the square has no layers.</summary>
    public SquareTypeLayer Top => blocks.Count > 0 ? blocks[^1] : default;

    public SquareBlocks DeepCopy()
    {
        var copy = (SquareBlocks)MemberwiseClone();
        copy.blocks = [.. blocks];
        copy.spawners = [.. spawners];
        copy.separatorIndexes = [.. separatorIndexes];
        return copy;
    }

    internal void Read(ContentNode node, AssetFile file)
    {
        foreach (var layer in node.Children)
        {
            switch (layer.Name)
            {
                case "layer":
                    var origin = layer.Read(file, "of", position);
                    blocks.Add(new SquareTypeLayer(
                        layer.Read(file, "type", SquareTypes.EmptySquare), origin != position, origin, layer.Read(file, "turned", false),
                        layer.Read(file, "size", Vector2.One)));
                    break;
                case "piece":
                    item = new ItemForEditor(
                        layer.Read(file, "type", ItemsTypes.NONE), layer.Read(file, "color", -1),
                        layer.Read(file, "targets", new List<Vector2>()));
                    break;
                case "spawner":
                    spawners.Add(new SingleSpawn(
                        layer.Read(file, "type", Blocks.Spawners.None), layer.Read(file, "share", 0f),
                        layer.Read(file, "otherType", Blocks.Spawners.None), layer.Read(file, "otherShare", 0f),
                        new IngredientSpawner(layer.Read(file, "first", false), layer.Read(file, "second", false))));
                    break;
                default:
                    file.ReportError(layer, "expected layer, piece or spawner.");
                    break;
            }
        }
        direction = node.Read(file, "falls", direction);
        enterSquare = node.Read(file, "enter", enterSquare);
        teleportCoordinatesLinked = node.Read(file, "jumpsTo", teleportCoordinatesLinked);
        foreach (var wall in node.Read(file, "walls", "").Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (Array.IndexOf(Sides, wall) is >= 0 and var side) separatorIndexes[side] = true;
            else file.ReportError(node, "a wall is left, right, up or down.");
        }
    }
}
