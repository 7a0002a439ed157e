using System.Numerics;

namespace Client;

/// <summary>Extension methods for objects and components that may be null or destroyed.</summary>
public static class ComponentExtension
{
    public static T? GetOrCreateComponent<T>(this SceneObject? thing) where T : Component, new() =>
        thing.IsAlive() ? thing.Get<T>() ?? thing.Add<T>() : null;

    public static T? SafeGetComponent<T>(this SceneObject? thing) where T : class => thing.IsAlive() ? thing.Get<T>() : null;

    public static T? GetOrCreateComponent<T>(this Component? component) where T : Component,
    new() => component?.Object.GetOrCreateComponent<T>();

    public static T? SafeGetComponent<T>(this Component? component) where T : class => component?.Object.SafeGetComponent<T>();

    /// <param name="reset">Whether to move the object to its new parent's origin. Otherwise, it stays where it is in the world.</param>
    public static void ChangeParent(this SceneObject? thing, SceneObject? parent, bool reset)
    {
        if (!thing.IsAlive()) return;
        thing.SetParent(parent, keepPlace: !reset);
        if (reset) thing.Transform.ResetLocalTransform();
    }

    public static void ChangeParent(this SceneObject thing, SceneObject? parent, Vector3 localPosition)
    {
        thing.ChangeParent(parent, false);
        thing.Transform.LocalPosition = localPosition;
    }

    public static void ResetPositionZ(this Transform transform) => transform.LocalPosition = transform.LocalPosition with { Z = 0 };

    public static void SetPositionY(this Transform transform, float y) => transform.Position = transform.Position with { Y = y };
}
