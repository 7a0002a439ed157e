namespace Engine;

/// <summary>
/// Places a component type's step, frame and after-frame hooks among the others: lower first, 0 when absent.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RunsAtAttribute(int order) : Attribute
{
    /// <summary>Riders take the pose of their seat.</summary>
    public const int Seated = 100;

    public const int Camera = 200;

    public int Order => order;
}
