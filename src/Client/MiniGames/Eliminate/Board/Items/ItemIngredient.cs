using Mellowfig.Scripts.TargetScripts;

namespace Mellowfig.Scripts.Items;

/// <summary>An ingredient, a piece that the players must bring to the bottom of the board.</summary>
public sealed class ItemIngredient : Item
{
    public override void Destroy(Item item1, Item? item2) => DestroyBehaviour();

    private protected override void OnStopFall()
    {
        foreach (var counter in Manager.levelData?.GetTargetsByAction(CollectingTypes.ReachBottom) ?? []) counter.CheckBottom();
    }
}
