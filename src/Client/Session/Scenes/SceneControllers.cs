using System.Reflection;

namespace Client;

/// <summary>The controllers that the features bring, by the kind of scene that each is marked with.</summary>
internal static class SceneControllers
{
    private static readonly Dictionary<SceneType, Type> Types =
        (from type in typeof(SceneControllers).Assembly.GetTypes()
         from mark in type.GetCustomAttributes<SceneControllerAttribute>()
         select (mark.Scene, type)).ToDictionary(pair => pair.Scene, pair => pair.type);

    /// <summary>A new controller, or none for the scenes that manage by themselves.</summary>
    public static SceneController? Make(SceneType scene) =>
        Types.TryGetValue(scene, out var type) ? (SceneController)Activator.CreateInstance(type)! : null;
}
