using System.Reflection;

namespace Client;

/// <summary>Finds the controller of each type of scene. Each controller is marked with a <see cref="SceneControllerAttribute"/>.</summary>
internal static class SceneControllers
{
    private static readonly Dictionary<SceneType, Type> Types =
        (from type in typeof(SceneControllers).Assembly.GetTypes()
         from mark in type.GetCustomAttributes<SceneControllerAttribute>()
         select (mark.Scene, type)).ToDictionary(pair => pair.Scene, pair => pair.type);

    /// <summary>Creates the controller of a scene. Returns null if the scene doesn't need one.</summary>
    public static SceneController? Create(SceneType scene) =>
        Types.TryGetValue(scene, out var type) ? (SceneController)Activator.CreateInstance(type)! : null;
}
