namespace Mellowfig.Scripts.Items;

/// <summary>A plain piece without special effects.</summary>
public sealed class ItemSimple : Item
{
    /// <summary>Triggers the other piece's effect, if it has one.</summary>
    public override void Check(Item item1, Item? item2)
    {
        if (item2 is not ItemSimple) item2?.Check(item2, item1);
    }

    public override void Destroy(Item item1, Item? item2)
    {
        square?.DestroyBlock();
        item1.DestroyBehaviour();
    }
}
