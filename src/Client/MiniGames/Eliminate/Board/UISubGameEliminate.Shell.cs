namespace Client;

/// <summary>What players see around the board.</summary>
public sealed partial class UISubGameEliminate : Component
{
    /// <summary>A move from one cell to another: column, row.</summary>
    public sealed record MovePos(Vector3 StartPos, Vector3 EndPos);
}
