using System.Reflection;
using DefProto;
using Type = System.Type;

namespace Client;

/// <summary>The states of all rides of one kind, such as all benches, as last sent by the server.</summary>
internal abstract class RideStates(RidesAttribute info)
{
    private static readonly Type[] RideTypes =
        [.. typeof(RideStates).Assembly.GetTypes().Where(type => type.IsDefined(typeof(RidesAttribute)))];

    public RidesAttribute Info => info;

    /// <summary>Creates an empty set of states for each kind of ride.</summary>
    public static RideStates[] CreateAll() => [.. RideTypes.Select(Create)];

    /// <summary>
    /// Applies an update from the server, and announces it with an event. Returns the changed rides of this kind, or null if there are
    /// none.
    /// </summary>
    /// <param name="ownUid">The local player's uid.</param>
    public abstract RideChanges? ApplyUpdate(SCFacilityStatePush push, long ownUid);

    public abstract bool Holds(long uid);

    public abstract void Clear();

    private static RideStates Create(Type rideClass)
    {
        var riders = rideClass.GetMethod(nameof(IRide<>.GetRiderUids))!;
        return (RideStates)Activator.CreateInstance(
            typeof(RideStates<>).MakeGenericType(riders.GetParameters()[0].ParameterType),
            rideClass.GetCustomAttribute<RidesAttribute>(), riders)!;
    }
}
