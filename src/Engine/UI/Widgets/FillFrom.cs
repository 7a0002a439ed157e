namespace Engine;

/// <summary>From where a picture fills up.</summary>
public enum FillFrom
{
    Left,
    Right,
    Bottom,
    Top,

    /// <summary>Like a clock's hand, from twelve.</summary>
    Around,
}
