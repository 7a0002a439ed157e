using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>Lists the shapes in which matching pieces earn a certain special effect.</summary>
public sealed class ItemCombineBehaviour : Component
{
    public const int maxCols = 5;
    public const int maxRows = 5;

    public ItemsTypes itemType;

    /// <summary>Shapes with a lower priority value are checked first.</summary>
    public int priority;
    public List<ItemTemplates> matrix = [];
}
