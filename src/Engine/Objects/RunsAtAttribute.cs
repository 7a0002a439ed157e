namespace Engine;

/// <summary>
/// Places a component type's step, frame and after-frame hooks among the others: lower first, 0 when absent.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RunsAtAttribute(int order) : Attribute
{
    /// <summary>What carries others along: all must stand when the camera looks at them.</summary>
    public const int BeforeCamera = 5;

    public const int Camera = 10;

    /// <summary>What stands on the screen where something is in the world, such as names.</summary>
    public const int AfterCamera = 20;

    public int Order => order;
}
