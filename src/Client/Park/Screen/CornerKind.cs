namespace Client;

public enum CornerKind
{
    /// <summary>Part of a column in the upper left corner of the screen.</summary>
    Column,

    /// <summary>At the top centre of the screen, moved to where there is room.</summary>
    Middle,

    /// <summary>At the position that its window gives it.</summary>
    Fixed,

    /// <summary>Fixed at the lower edge of the screen. Icons in the scene are moved above it.</summary>
    Low,
}
