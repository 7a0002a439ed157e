using System.Diagnostics.CodeAnalysis;

namespace Engine;

public static class ObjectExtensions
{
    /// <summary>
    /// Returns whether the object exists and hasn't been destroyed. Check this before using an object from an earlier frame.
    /// </summary>
    public static bool IsAlive([NotNullWhen(true)] this SceneObject? thing) => thing is { IsAlive: true };

    /// <summary>
    /// Returns whether the component exists and hasn't been destroyed. Check this before using a component from an earlier frame.
    /// </summary>
    public static bool IsAlive([NotNullWhen(true)] this Component? thing) => thing is { IsAlive: true };
}
