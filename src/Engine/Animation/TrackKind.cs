namespace Engine;

/// <summary>What a track of an animation clip changes.</summary>
internal enum TrackKind
{
    /// <summary>The object's offset from its original position.</summary>
    Move,

    /// <summary>The object's rotation relative to its original rotation, as pitch, yaw and roll.</summary>
    Turn,

    /// <summary>The object's size, as a multiple of its original size.</summary>
    Scale,

    Color,

    /// <summary>The opacity of a picture in the world, or of a UI object and everything below it.</summary>
    Alpha,

    Fill,
    Show,

    /// <summary>A numeric property of a component, given as what="Component.Property".</summary>
    Set,
}
