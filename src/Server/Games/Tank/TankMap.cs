using DefProto;
using Kind = DefProto.TankBattle.Types.MapItemType;
using MapItem = DefProto.TankBattle.Types.MapItem;

namespace Server;

/// <summary>
/// The tiles of a level. Each consists of four by four pieces, and a wall breaks piece by piece: places are counted in pieces
/// from the lower left corner of the field.
/// </summary>
public sealed class TankMap
{
    public const int Size = 13;
    public const int PiecesAcross = Size * 4;

    private const int All = 0xFFFF;
    private const int Upper = 0x00FF;
    private const int Lower = 0xFF00;
    private const int Left = 0x3333;
    private const int Right = 0xCCCC;
    private const int Middle = (Size + 1) / 2;

    /// <summary>The wall round the base: column, row, and the pieces that stand.</summary>
    private static readonly (int X, int Y, int Pieces)[] Guards =
    [
        (Middle - 1, 1, Right), (Middle - 1, 2, Right & Lower), (Middle, 2, Lower), (Middle + 1, 2, Left & Lower), (Middle + 1, 1, Left),
    ];

    private readonly MapItem?[,] tiles = new MapItem?[Size + 1, Size + 1];

    private TankMap()
    {
        Record = new TankBattle.Types.Map
        {
            Size = At(Size, Size),
            Player1BornPos = At(Middle - 2, 1),
            Player2BornPos = At(Middle + 2, 1),
            Enemy1BornPos = At(1, Size),
            Enemy2BornPos = At(Middle, Size),
            Enemy3BornPos = At(Size, Size),
        };
    }

    /// <summary>The map as players get it, always up to date.</summary>
    public TankBattle.Types.Map Record { get; }

    public MapItem Base => tiles[Middle, 1]!;

    /// <summary>Reads a map: a line for each row from the top, a letter for each tile. The base and its wall come by themselves.</summary>
    public static TankMap Read(string name)
    {
        using var text = new StreamReader(
            typeof(TankMap).Assembly.GetManifestResourceStream(name)
                ?? throw new InvalidDataException($"There is no tank map \"{name}\"."));
        var map = new TankMap();
        for (var y = Size; y > 0; y--)
        {
            var line = text.ReadLine() ?? "";
            for (var x = 1; x <= Size; x++)
            {
                var (kind, pieces) = Look(
                    line.Length == Size
                        ? line[x - 1]
                        : throw new InvalidDataException($"Row {y} of the tank map \"{name}\" has {line.Length} tiles."));
                if (kind != Kind.None) map.Put(x, y, kind, pieces);
            }
        }
        map.Put(Middle, 1, Kind.Bastion, All);
        foreach (var (x, y, pieces) in Guards) map.Put(x, y, Kind.Wall, pieces);
        return map;
    }

    public static Vector2 At(float x, float y) => new() { X = x, Y = y };

    /// <summary>The place in which a coordinate of the world lies.</summary>
    public static int PieceAt(float coordinate) => (int)MathF.Floor((coordinate - 0.5f) * 4);

    public MapItem? Find(long uid) => Record.Items.GetValueOrDefault(uid);

    public MapItem? TileAt(int x, int y) => IsInside(x) && IsInside(y) ? tiles[x / 4 + 1, y / 4 + 1] : null;

    /// <summary>Takes pieces out of a wall; iron gives way only to strong bullets.</summary>
    /// <returns>Whether anything has changed.</returns>
    public static bool Break(MapItem tile, int pieces, int power)
    {
        if (tile.ItemType != Kind.Wall && (tile.ItemType != Kind.IronWall || power < 2) || (tile.ChunkState & pieces) == 0) return false;
        tile.ChunkState &= ~pieces;
        return true;
    }

    /// <summary>Builds the wall round the base anew.</summary>
    public IEnumerable<MapItem> BuildGuards(Kind kind)
    {
        foreach (var (x, y, pieces) in Guards)
        {
            var tile = tiles[x, y]!;
            (tile.ItemType, tile.ChunkState) = (kind, pieces);
            yield return tile;
        }
    }

    /// <summary>The wall round the base, and the base.</summary>
    public static bool IsHome(int x, int y) => y < 8 && x / 4 + 1 is >= Middle - 1 and <= Middle + 1;

    public bool StopsBullets(int x, int y) => !IsInside(x) || !IsInside(y) || TileAt(x, y) is { } tile && tile.ItemType switch
    {
        Kind.Wall or Kind.IronWall => (tile.ChunkState & Piece(x, y)) != 0,
        Kind.Bastion or Kind.DestroyBastion => true,
        _ => false,
    };

    public bool StopsTanks(int x, int y) => StopsBullets(x, y) || TileAt(x, y) is { ItemType: Kind.River };

    /// <summary>The piece of its tile that lies at a place, as a bit.</summary>
    public static int Piece(int x, int y) => 1 << ((3 - y % 4) * 4 + x % 4);

    private static bool IsInside(int piece) => piece is >= 0 and < PiecesAcross;

    private static (Kind Kind, int Pieces) Look(char letter) => letter switch
    {
        '#' => (Kind.Wall, All),
        '^' => (Kind.Wall, Upper),
        'v' => (Kind.Wall, Lower),
        '<' => (Kind.Wall, Left),
        '>' => (Kind.Wall, Right),
        '@' => (Kind.IronWall, All),
        '~' => (Kind.River, All),
        '%' => (Kind.Forest, All),
        '=' => (Kind.Ice, All),
        '.' => (Kind.None, 0),
        _ => throw new InvalidDataException($"A tank map has no tile \"{letter}\"."),
    };

    private void Put(int x, int y, Kind kind, int pieces)
    {
        var tile = new MapItem { Uid = y * 100 + x, ItemType = kind, Position = At(x, y), ChunkState = pieces };
        tiles[x, y] = tile;
        Record.Items[tile.Uid] = tile;
    }
}
