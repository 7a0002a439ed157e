namespace Mellowfig.Scripts.Items;

/// <summary>A spiral, a piece that can't be matched. It disappears when a match is made beside it.</summary>
public sealed class ItemSpiral : Item
{
    public override void Destroy(Item item1, Item? item2) => item1.DestroyBehaviour();
}
