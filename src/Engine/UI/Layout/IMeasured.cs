using System.Numerics;

namespace Engine;

/// <summary>A component that knows how much room its rectangle would like.</summary>
public interface IMeasured
{
    /// <param name="width">The width that there is; endless when nobody limits it.</param>
    Vector2 Measure(float width);
}
