using System.Collections.Concurrent;
using System.Reflection;

namespace Client;

/// <summary>Finds and runs the method that belongs to a zone which the player has walked into.</summary>
internal static class Zones
{
    private static readonly ConcurrentDictionary<Type, Dictionary<string, MethodInfo>> known = new();

    public static void Enter(SceneController? controller, SelfPlayer player, Collider zone)
    {
        if (controller is null || Find(controller, zone) is not { } method) return;
        method.CreateDelegate<Action<SelfPlayer, Collider>>(controller)(player, zone);
    }

    public static MethodInfo? Find(SceneController controller, Collider zone) =>
        known.GetOrAdd(controller.GetType(), Read).GetValueOrDefault(zone.Object.Name);

    private static Dictionary<string, MethodInfo> Read(Type type) =>
        (from method in type.GetMethods(BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public)
         from mark in method.GetCustomAttributes<ZoneAttribute>()
         select (mark.Name, method)).ToDictionary(pair => pair.Name, pair => pair.method);
}
