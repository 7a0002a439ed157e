using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>A piece that a level places on a certain square.</summary>
/// <param name="Color">The piece's colour, or -1 for a random one.</param>
/// <param name="TargetMarmaladePositions">Columns and rows of the squares at which the piece's flying marmalades aim.</param>
public sealed record ItemForEditor(ItemsTypes ItemType, int Color, IReadOnlyList<Vector2> TargetMarmaladePositions);
