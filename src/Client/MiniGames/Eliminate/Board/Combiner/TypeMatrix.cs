using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>A shape with its rotations, and the special effect that it earns.</summary>
public sealed record TypeMatrix(ItemsTypes itemType, List<Matrix> matrices);
