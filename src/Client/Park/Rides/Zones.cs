/*
 * Connects zones in a scene to the controller methods marked with ZoneAttribute. RunHandler asks
 * FindHandler for a method by the name of the zone's object, and does nothing if there is none.
 * The reflection in FindAllHandlers is cached by controller type, so later lookups only read a
 * dictionary.
 */
using System.Collections.Concurrent;
using System.Reflection;

namespace Client;

/// <summary>Runs the method for a zone that the player has walked into.</summary>
internal static class Zones
{
    private static readonly ConcurrentDictionary<Type, Dictionary<string, MethodInfo>> handlers = new();

    public static void RunHandler(SceneController? controller, SelfPlayer player, Collider zone)
    {
        if (controller is null || FindHandler(controller, zone) is not { } method) return;
        // The method must take a SelfPlayer and a Collider and return nothing, or CreateDelegate
        // throws.
        method.CreateDelegate<Action<SelfPlayer, Collider>>(controller)(player, zone);
    }

    public static MethodInfo? FindHandler(SceneController controller, Collider zone) =>
        handlers.GetOrAdd(controller.GetType(), FindAllHandlers).GetValueOrDefault(zone.Object.Name);

    /// <summary>
    /// A method with two attributes gets two entries. Two methods with the same zone name make
    /// ToDictionary throw at the first lookup.
    /// </summary>
    private static Dictionary<string, MethodInfo> FindAllHandlers(Type controllerType) =>
        (from method in controllerType.GetMethods(BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public)
         from attribute in method.GetCustomAttributes<ZoneAttribute>()
         select (attribute.Name, method)).ToDictionary(pair => pair.Name, pair => pair.method);
}
