using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>A piece that the level puts on a square.</summary>
/// <param name="Color">-1 for any.</param>
/// <param name="TargetMarmaladePositions">Where its flights go: column, row.</param>
public sealed record ItemForEditor(ItemsTypes ItemType, int Color, IReadOnlyList<Vector2> TargetMarmaladePositions);
