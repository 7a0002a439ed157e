namespace Mellowfig.Scripts.Items;

/// <summary>A piece that only stands in the way.</summary>
public sealed class ItemSpiral : Item
{
    public override void Destroy(Item item1, Item? item2) => item1.DestroyBehaviour();
}
