using System.Reflection;
using DefProto;
using Type = System.Type;

namespace Client;

/// <summary>The states of all rides of one kind, such as all benches, as last sent by the server.</summary>
internal abstract class RideStates(RidesAttribute mark)
{
    private static readonly Type[] Marked =
        [.. typeof(RideStates).Assembly.GetTypes().Where(type => type.IsDefined(typeof(RidesAttribute)))];

    public RidesAttribute Mark => mark;

    /// <summary>Creates an object for each kind of ride. Their states are empty until the server sends some.</summary>
    public static RideStates[] MakeAll() => [.. Marked.Select(Make)];

    /// <summary>Applies an update from the server, and announces it with an event.</summary>
    /// <param name="uid">The local player's uid.</param>
    /// <returns>Which rides have changed, or null if none of this kind has.</returns>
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
