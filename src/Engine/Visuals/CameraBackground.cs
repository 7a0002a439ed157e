namespace Engine;

/// <summary>What a camera starts its picture with.</summary>
public enum CameraBackground
{
    /// <summary>The scene's sky.</summary>
    Sky,

    /// <summary>One colour, which may be clear in a picture of its own.</summary>
    Color,

    /// <summary>What cameras of lower order have drawn; their depth is forgotten.</summary>
    Picture,
}
