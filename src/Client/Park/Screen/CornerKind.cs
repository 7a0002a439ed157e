namespace Client;

public enum CornerKind
{
    /// <summary>In a column in the upper left corner of the screen.</summary>
    Column,

    /// <summary>At the top centre of the screen, or beside other items that are in the way.</summary>
    Middle,

    /// <summary>At the position that is set in the layout file.</summary>
    Fixed,

    /// <summary>At the lower edge of the screen. Icons in the scene move up, so that they stay visible.</summary>
    Low,
}
