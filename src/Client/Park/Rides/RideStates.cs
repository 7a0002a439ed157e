using System.Reflection;
using DefProto;
using Type = System.Type;

namespace Client;

/// <summary>How all rides of one kind stand, as the server has told.</summary>
internal abstract class RideStates(RidesAttribute mark)
{
    private static readonly Type[] Marked =
        [.. typeof(RideStates).Assembly.GetTypes().Where(type => type.IsDefined(typeof(RidesAttribute)))];

    public RidesAttribute Mark => mark;

    /// <summary>All kinds of rides, still without news.</summary>
    public static RideStates[] MakeAll() => [.. Marked.Select(Make)];

    /// <summary>Takes over and announces what has changed; none when nothing has.</summary>
    public abstract RideChanges? Take(SCFacilityStatePush push, long uid);

    public abstract bool Holds(long uid);

    public abstract void Forget();

    private static RideStates Make(Type ride)
    {
        var riders = ride.GetMethod(nameof(IRide<>.Riders))!;
        return (RideStates)Activator.CreateInstance(
            typeof(RideStates<>).MakeGenericType(riders.GetParameters()[0].ParameterType),
            ride.GetCustomAttribute<RidesAttribute>(), riders)!;
    }
}
