namespace Mellowfig.Scripts.Items;

/// <summary>A plain piece.</summary>
public sealed class ItemSimple : Item
{
    /// <summary>The other piece's powers act; a time bomb, a plain piece as well, has none.</summary>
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
