using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>Says which shapes earn a kind of piece.</summary>
public sealed class ItemCombineBehaviour : Component
{
    public const int maxCols = 5;
    public const int maxRows = 5;

    public ItemsTypes itemType;

    /// <summary>Lower ones are looked for first.</summary>
    public int priority;
    public List<ItemTemplates> matrix = [];
}
