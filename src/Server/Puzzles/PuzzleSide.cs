using Good = DefProto.EliminateDef.Types.Goods;

namespace Server;

/// <summary>One of two who solve a puzzle together, with the pile that lies on their side.</summary>
internal sealed class PuzzleSide(Player player, int reached)
{
    public Player Player => player;

    /// <summary>The highest level that they have come to.</summary>
    public int Reached { get; set; } = reached;

    public List<Good> Pile { get; } = [];

    public Good? Carried { get; set; }

    /// <summary>What a resident is on the way to.</summary>
    public Good? Wanted { get; set; }

    public bool IsDone => Pile.Count == 0 && Carried is null;

    public DefProto.EliminateDef.Types.Mate Describe() => new() { Goods = { Pile }, PickedUp = Carried };
}
