/*
 * Keeps the latest state of each ride of one kind, where T is the type of that state. ApplyUpdate
 * takes the matching map from a push, merges it into All and announces it; Holds then searches All
 * through the riders delegate.
 */
using System.Reflection;
using DefProto;

namespace Client;

/// <summary>The states of all rides of one kind.</summary>
internal sealed class RideStates<T>(RidesAttribute info, MethodInfo riders) : RideStates(info)
{
    /// <summary>
    /// Finds the map by its type, not its name, once for each T.
    /// </summary>
    private static readonly Func<SCFacilityStatePush, IDictionary<int, T>> GetChangedStates = typeof(SCFacilityStatePush).GetProperties()
        .First(property => property.PropertyType.IsAssignableTo(typeof(IDictionary<int, T>)))
        .GetMethod!.CreateDelegate<Func<SCFacilityStatePush, IDictionary<int, T>>>();

    private readonly Func<T, IEnumerable<long>> riders = riders.CreateDelegate<Func<T, IEnumerable<long>>>();

    /// <summary>The state of each ride, keyed by the ride's ID.</summary>
    public Dictionary<int, T> All { get; } = [];

    public override RideChanges? ApplyUpdate(SCFacilityStatePush push, long ownUid)
    {
        var changed = GetChangedStates(push);
        if (changed.Count == 0) return null;
        int? own = null;
        foreach (var (id, state) in changed)
        {
            All[id] = state;
            // Stays null if none of the changed rides lists the player, even if an unchanged one
            // does.
            if (own is null && riders(state).Contains(ownUid)) own = id;
        }
        EventDispatcher.Instance.DispatchEvent(Info.UpdateEvent, changed);
        return new RideChanges(changed.Keys, own);
    }

    public override bool Holds(long uid) => All.Values.Any(state => riders(state).Contains(uid));

    public override void Clear() => All.Clear();
}
