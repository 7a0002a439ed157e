namespace Engine;

/// <summary>What a track of a clip changes.</summary>
internal enum TrackKind
{
    /// <summary>The way from the object's place at rest.</summary>
    Move,

    /// <summary>Pitch, yaw and roll from how the object stands at rest.</summary>
    Turn,

    /// <summary>The size as a multiple of that at rest.</summary>
    Scale,

    Color,

    /// <summary>How much of a window's part with all in it, or of a picture in the world, is seen.</summary>
    Alpha,

    Fill,
    Show,

    /// <summary>A number of a component, named by what="Component.Setting".</summary>
    Set,
}
