using DefProto;
using EState = DefProto.EliminateDef.Types.EState;
using Good = DefProto.EliminateDef.Types.Goods;

namespace Server;

/// <summary>A matching puzzle that two players solve together. It's created before they choose a level.</summary>
internal sealed class Puzzle(long id, PuzzleSide owner, PuzzleSide teammate, string channel)
{
    public long Id => id;

    /// <summary>The voice channel in which the two players can talk.</summary>
    public string Channel => channel;

    /// <summary>The player who invited the other one, and who chooses the level.</summary>
    public PuzzleSide Owner => owner;

    public PuzzleSide[] Sides => [owner, teammate];

    /// <summary>The scene in which the puzzle is played, or null while the level is being chosen.</summary>
    public Scene? Hall { get; set; }

    public int Level { get; set; }

    public EState State { get; set; }

    /// <summary>
    /// The row of items in the middle of the puzzle's scene. Thrown items are in <see cref="FlyingItems"/> until they land.
    /// </summary>
    public List<Good> Row { get; } = [];

    public Queue<(Good Goods, DateTimeOffset Landing)> FlyingItems { get; } = [];

    public PuzzleSide? FindSide(Player player) => owner.Player == player ? owner : teammate.Player == player ? teammate : null;

    public PuzzleSide GetOtherSide(PuzzleSide side) => side == owner ? teammate : owner;

    public SCEliminateInfoPush CreateInfoPush(int maxLevel, params IEnumerable<int> removedPlaces) => new()
    {
        Level = Level,
        Mates = { Sides.ToDictionary(side => side.Player.Uid, side => side.ToMessage()) },
        CheckList = { Row },
        EliminateIndex = { removedPlaces },
        State = State,
        ChannelUid = channel,
        OwnerPlayerId = owner.Player.Uid,
        MaxLevel = maxLevel,
    };
}
