using System.Reflection;

namespace Client;

/// <summary>The services that the features bring for as long as the world runs.</summary>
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
