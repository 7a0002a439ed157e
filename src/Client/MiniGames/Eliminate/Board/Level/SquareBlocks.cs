using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>One square of a level's plan.</summary>
public sealed class SquareBlocks
{
    private static readonly string[] Sides = ["left", "right", "up", "down"];

    /// <summary>The lowest layer first.</summary>
    public List<SquareTypeLayer> blocks = [];
    public List<SingleSpawn> spawners = [];
    public SquareTypes block = SquareTypes.EmptySquare;
    public int blockLayer;
    public SquareTypes obstacle;
    public int obstacleLayer;
    public Vector2 position;

    /// <summary>Where pieces fall to from here.</summary>
    public Vector2 direction = new(0, -1);

    /// <summary>New pieces come in here.</summary>
    public bool enterSquare;

    /// <summary>Column and row of the square that pieces jump to from here.</summary>
    public Vector2 teleportCoordinatesLinked = new(-1);
    public ItemForEditor? item;

    /// <summary>Walls at the left, the right, above and below.</summary>
    public bool[] separatorIndexes = new bool[4];

    /// <summary>The uppermost layer; none without layers.</summary>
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
                    file.Error(layer, "expected layer, piece or spawner.");
                    break;
            }
        }
        direction = node.Read(file, "falls", direction);
        enterSquare = node.Read(file, "enter", enterSquare);
        teleportCoordinatesLinked = node.Read(file, "jumpsTo", teleportCoordinatesLinked);
        foreach (var wall in node.Read(file, "walls", "").Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (Array.IndexOf(Sides, wall) is >= 0 and var side) separatorIndexes[side] = true;
            else file.Error(node, "a wall is left, right, up or down.");
        }
    }
}
