using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Marks a piece or a block that a target asks for.</summary>
public sealed class TargetComponent : Component
{
    internal FieldBoard? field { get; set; }
}
