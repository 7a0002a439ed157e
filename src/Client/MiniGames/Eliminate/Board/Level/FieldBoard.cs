using Mellowfig.Scripts.Blocks;

namespace Mellowfig.Scripts.Level;

/// <summary>The squares of a board and the pieces on them.</summary>
public sealed partial class FieldBoard : Component
{
    /// <summary>Row by row from the upper left.</summary>
    [NotASetting]
    public Square[] squaresArray = [];
}
