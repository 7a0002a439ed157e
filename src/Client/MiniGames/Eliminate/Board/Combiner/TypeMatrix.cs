using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>A shape in all directions in which it counts, and what it earns.</summary>
public sealed record TypeMatrix(ItemsTypes itemType, List<Matrix> matrices);
