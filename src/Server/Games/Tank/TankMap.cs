using DefProto;
using Kind = DefProto.TankBattle.Types.MapItemType;
using MapItem = DefProto.TankBattle.Types.MapItem;

namespace Server;

/// <summary>The map of a tank battle. Each tile consists of four by four pieces, so that bullets can destroy walls bit by bit.</summary>
public sealed class TankMap
{
    public const int Size = 13;
    public const int PiecesAcross = Size * 4;

    private const int AllPieces = 0xFFFF;
    private const int Upper = 0x00FF;
    private const int Lower = 0xFF00;
    private const int Left = 0x3333;
    private const int Right = 0xCCCC;
    private const int Middle = (Size + 1) / 2;

    /// <summary>The wall around the base: the column and row of each tile, and a bit mask of its pieces.</summary>
    private static readonly (int X, int Y, int Pieces)[] BaseWall =
    [
        (Middle - 1, 1, Right), (Middle - 1, 2, Right & Lower), (Middle, 2, Lower), (Middle + 1, 2, Left & Lower), (Middle + 1, 1, Left),
    ];

    private readonly MapItem?[,] tiles = new MapItem?[Size + 1, Size + 1];

    private TankMap()
    {
        Record = new TankBattle.Types.Map
        {
            Size = CreateVector(Size, Size),
            Player1BornPos = CreateVector(Middle - 2, 1),
            Player2BornPos = CreateVector(Middle + 2, 1),
            Enemy1BornPos = CreateVector(1, Size),
            Enemy2BornPos = CreateVector(Middle, Size),
            Enemy3BornPos = CreateVector(Size, Size),
        };
    }

    /// <summary>The map as it is sent to clients. It always shows the current state.</summary>
    public TankBattle.Types.Map Record { get; }

    public MapItem Base => tiles[Middle, 1]!;

    /// <summary>
    /// Reads a map from an embedded text with one line per row, starting at the top, and one letter per tile. The base and the wall
    /// around it replace the tiles at their place.
    /// </summary>
    public static TankMap Read(string resourceName)
    {
        using var text = new StreamReader(
            typeof(TankMap).Assembly.GetManifestResourceStream(resourceName)
                ?? throw new InvalidDataException($"There is no tank map \"{resourceName}\"."));
        var map = new TankMap();
        for (var y = Size; y > 0; y--)
        {
            var line = text.ReadLine() ?? "";
            for (var x = 1; x <= Size; x++)
            {
                var (kind, pieces) = ParseTile(
                    line.Length == Size
                        ? line[x - 1]
                        : throw new InvalidDataException($"Row {y} of the tank map \"{resourceName}\" has {line.Length} tiles."));
                if (kind != Kind.None) map.AddTile(x, y, kind, pieces);
            }
        }
        map.AddTile(Middle, 1, Kind.Bastion, AllPieces);
        foreach (var (x, y, pieces) in BaseWall) map.AddTile(x, y, Kind.Wall, pieces);
        return map;
    }

    public static Vector2 CreateVector(float x, float y) => new() { X = x, Y = y };

    /// <summary>Converts an x or y coordinate on the map to a column or row of pieces.</summary>
    public static int ToPieceIndex(float coordinate) => (int)MathF.Floor((coordinate - 0.5f) * 4);

    public MapItem? FindTile(long tileUid) => Record.Items.GetValueOrDefault(tileUid);

    public MapItem? GetTileAt(int pieceX, int pieceY) =>
        IsPieceIndexValid(pieceX) && IsPieceIndexValid(pieceY) ? tiles[pieceX / 4 + 1, pieceY / 4 + 1] : null;

    /// <summary>Removes pieces from a wall. Only strong bullets break iron walls. Returns whether anything has changed.</summary>
    public static bool TryBreakPieces(MapItem tile, int pieceMask, int bulletPower)
    {
        if (tile.ItemType != Kind.Wall && (tile.ItemType != Kind.IronWall || bulletPower < 2) || (tile.ChunkState & pieceMask) == 0)
            return false;
        tile.ChunkState &= ~pieceMask;
        return true;
    }

    public IEnumerable<MapItem> RebuildBaseWall(Kind wallKind)
    {
        foreach (var (x, y, pieces) in BaseWall)
        {
            var tile = tiles[x, y]!;
            (tile.ItemType, tile.ChunkState) = (wallKind, pieces);
            yield return tile;
        }
    }

    /// <summary>Returns whether a piece belongs to the base or the wall around it.</summary>
    public static bool IsBaseOrItsWall(int pieceX, int pieceY) => pieceY < 8 && pieceX / 4 + 1 is >= Middle - 1 and <= Middle + 1;

    public bool StopsBullets(int pieceX, int pieceY) =>
        !IsPieceIndexValid(pieceX) || !IsPieceIndexValid(pieceY) || GetTileAt(pieceX, pieceY) is { } tile && tile.ItemType switch
    {
        Kind.Wall or Kind.IronWall => (tile.ChunkState & GetPieceBit(pieceX, pieceY)) != 0,
        Kind.Bastion or Kind.DestroyBastion => true,
        _ => false,
    };

    public bool StopsTanks(int pieceX, int pieceY) => StopsBullets(pieceX, pieceY) || GetTileAt(pieceX, pieceY) is { ItemType: Kind.River };

    /// <summary>Returns the bit that stands for a piece in the mask of its tile.</summary>
    public static int GetPieceBit(int pieceX, int pieceY) => 1 << ((3 - pieceY % 4) * 4 + pieceX % 4);

    private static bool IsPieceIndexValid(int pieceIndex) => pieceIndex is >= 0 and < PiecesAcross;

    private static (Kind Kind, int Pieces) ParseTile(char letter) => letter switch
    {
        '#' => (Kind.Wall, AllPieces),
        '^' => (Kind.Wall, Upper),
        'v' => (Kind.Wall, Lower),
        '<' => (Kind.Wall, Left),
        '>' => (Kind.Wall, Right),
        '@' => (Kind.IronWall, AllPieces),
        '~' => (Kind.River, AllPieces),
        '%' => (Kind.Forest, AllPieces),
        '=' => (Kind.Ice, AllPieces),
        '.' => (Kind.None, 0),
        _ => throw new InvalidDataException($"A tank map has no tile \"{letter}\"."),
    };

    private void AddTile(int x, int y, Kind kind, int pieceMask)
    {
        var tile = new MapItem { Uid = y * 100 + x, ItemType = kind, Position = CreateVector(x, y), ChunkState = pieceMask };
        tiles[x, y] = tile;
        Record.Items[tile.Uid] = tile;
    }
}
