using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>A shape in all rotations that count, and the special effect that it earns.</summary>
public sealed record TypeMatrix(ItemsTypes itemType, List<Matrix> matrices);
