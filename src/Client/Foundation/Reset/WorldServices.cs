using System.Reflection;

namespace Client;

/// <summary>Starts the services that must run from the beginning, not only when they are first used.</summary>
internal static class WorldServices
{
    private static readonly PropertyInfo[] Holders =
    [
        .. from type in typeof(WorldServices).Assembly.GetTypes()
           where type.IsClass && typeof(IStartsWithWorld).IsAssignableFrom(type)
           select type.GetProperty("Instance", BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy)!,
    ];

    public static void Start()
    {
        foreach (var holder in Holders) ((IStartsWithWorld)holder.GetValue(null)!).Init();
    }
}
