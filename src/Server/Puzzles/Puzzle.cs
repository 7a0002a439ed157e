using DefProto;
using EState = DefProto.EliminateDef.Types.EState;
using Good = DefProto.EliminateDef.Types.Goods;

namespace Server;

/// <summary>A puzzle that two solve together, from the choice of its level on.</summary>
internal sealed class Puzzle(long id, PuzzleSide owner, PuzzleSide mate, string channel)
{
    public long Id => id;

    /// <summary>Where the two talk.</summary>
    public string Channel => channel;

    /// <summary>Who has invited the other, and decides how it goes on.</summary>
    public PuzzleSide Owner => owner;

    public PuzzleSide[] Sides => [owner, mate];

    /// <summary>The hall; none while the level is being chosen.</summary>
    public Scene? Hall { get; set; }

    public int Level { get; set; }

    public EState State { get; set; }

    /// <summary>What stands in the middle, and what is on its way there.</summary>
    public List<Good> Row { get; } = [];

    public Queue<(Good Goods, DateTimeOffset Landing)> Flying { get; } = [];

    public PuzzleSide? Find(Player player) => owner.Player == player ? owner : mate.Player == player ? mate : null;

    public PuzzleSide Other(PuzzleSide side) => side == owner ? mate : owner;

    public SCEliminateInfoPush Describe(int maxLevel, params IEnumerable<int> removed) => new()
    {
        Level = Level,
        Mates = { Sides.ToDictionary(side => side.Player.Uid, side => side.Describe()) },
        CheckList = { Row },
        EliminateIndex = { removed },
        State = State,
        ChannelUid = channel,
        OwnerPlayerId = owner.Player.Uid,
        MaxLevel = maxLevel,
    };
}
