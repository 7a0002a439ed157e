namespace Engine;

/// <summary>Sets the order in which component classes are updated in a frame. Lower numbers come first, and the default is 0.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RunsAtAttribute(int order) : Attribute
{
    /// <summary>For components that move objects, such as rides. They must finish before the camera follows the player.</summary>
    public const int BeforeCamera = 5;

    public const int Camera = 10;

    /// <summary>For UI elements that follow something in the world, such as the names above players.</summary>
    public const int AfterCamera = 20;

    public int Order => order;
}
