using System.Diagnostics.CodeAnalysis;

namespace Engine;

public static class ObjectExtensions
{
    /// <summary>False for none and for what has been destroyed. Whatever is kept over a frame is asked this first.</summary>
    public static bool IsAlive([NotNullWhen(true)] this SceneObject? thing) => thing is { IsAlive: true };

    /// <inheritdoc cref="IsAlive(SceneObject?)"/>
    public static bool IsAlive([NotNullWhen(true)] this Component? thing) => thing is { IsAlive: true };
}
