using Good = DefProto.EliminateDef.Types.Goods;

namespace Server;

/// <summary>One of the two players of a matching puzzle, with the pile of items on their side of the scene.</summary>
internal sealed class PuzzleSide(Player player, int highestLevel)
{
    public Player Player => player;

    /// <summary>The highest level that the player has unlocked.</summary>
    public int HighestLevel { get; set; } = highestLevel;

    public List<Good> Pile { get; } = [];

    public Good? CarriedItem { get; set; }

    /// <summary>The item that a resident is going to fetch, or null.</summary>
    public Good? TargetItem { get; set; }

    public bool HasNoItemsLeft => Pile.Count == 0 && CarriedItem is null;

    public DefProto.EliminateDef.Types.Mate ToMessage() => new() { Goods = { Pile }, PickedUp = CarriedItem };
}
