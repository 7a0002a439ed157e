using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Marks a piece or block that one of the level's targets asks for.</summary>
public sealed class TargetComponent : Component
{
    internal FieldBoard? field { get; set; }
}
