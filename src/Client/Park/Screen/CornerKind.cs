namespace Client;

public enum CornerKind
{
    /// <summary>One of the column in the left corner.</summary>
    Column,

    /// <summary>In the upper middle, where there is room.</summary>
    Middle,

    /// <summary>Stays where its window has it.</summary>
    Fixed,

    /// <summary>At the lower edge, where it stays, too: marks in the scene are seen above it.</summary>
    Low,
}
