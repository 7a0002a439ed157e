namespace Engine;

/// <summary>Where a picture starts to fill up, for example in a progress bar.</summary>
public enum FillFrom
{
    Left,
    Right,
    Bottom,
    Top,

    /// <summary>Clockwise from the top, like the hand of a clock.</summary>
    Around,
}
