using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Marks a piece or block that counts towards one of the level's targets.</summary>
public sealed class TargetComponent : Component
{
    internal FieldBoard? field { get; set; }
}
