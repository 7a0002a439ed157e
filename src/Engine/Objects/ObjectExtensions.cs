using System.Diagnostics.CodeAnalysis;

namespace Engine;

public static class ObjectExtensions
{
    /// <summary>Returns false for null and for destroyed objects. Check this before using an object from an earlier frame.</summary>
    public static bool IsAlive([NotNullWhen(true)] this SceneObject? thing) => thing is { IsAlive: true };

    /// <inheritdoc cref="IsAlive(SceneObject?)"/>
    public static bool IsAlive([NotNullWhen(true)] this Component? thing) => thing is { IsAlive: true };
}
