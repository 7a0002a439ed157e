using System.Numerics;

namespace Engine;

/// <summary>A component that calculates the preferred size of its UI rectangle.</summary>
public interface IMeasured
{
    /// <param name="availableWidth">The available width, or infinity if it isn't limited.</param>
    Vector2 Measure(float availableWidth);
}
