using System.Reflection;
using DefProto;
using Type = System.Type;

namespace Client;

/// <summary>How all rides of one kind stand, as the server has told.</summary>
internal abstract class RideStates(RidesAttribute mark)
{
    private static readonly Type[] Marked = [.. typeof(RideStates).Assembly.GetTypes().Where(type => type.IsDefined(typeof(RidesAttribute)))];

    public RidesAttribute Mark => mark;

    /// <summary>All kinds of rides, still without news.</summary>
    public static RideStates[] MakeAll() => [.. Marked.Select(Make)];

    /// <summary>Takes over and announces what has changed; none when nothing has.</summary>
    public abstract RideNews? Take(SCFacilityStatePush push, long uid);

    public abstract bool Holds(long uid);

    private static RideStates Make(Type ride)
    {
        var riders = ride.GetMethod(nameof(IRide<>.Riders))!;
        return (RideStates)Activator.CreateInstance(
            typeof(RideStates<>).MakeGenericType(riders.GetParameters()[0].ParameterType), ride.GetCustomAttribute<RidesAttribute>(), riders)!;
    }
}

/// <summary>Which rides of a kind have changed, and on which of these the player is.</summary>
internal readonly record struct RideNews(ICollection<int> Ids, int? Own);

internal sealed class RideStates<T>(RidesAttribute mark, MethodInfo riders) : RideStates(mark)
{
    private static readonly Func<SCFacilityStatePush, IDictionary<int, T>> news = typeof(SCFacilityStatePush).GetProperties()
        .First(property => property.PropertyType.IsAssignableTo(typeof(IDictionary<int, T>))).GetMethod!.CreateDelegate<Func<SCFacilityStatePush, IDictionary<int, T>>>();

    private readonly Func<T, IEnumerable<long>> riders = riders.CreateDelegate<Func<T, IEnumerable<long>>>();

    /// <summary>By the rides' ids.</summary>
    public Dictionary<int, T> All { get; } = [];

    public override RideNews? Take(SCFacilityStatePush push, long uid)
    {
        var changed = news(push);
        if (changed.Count == 0) return null;
        int? own = null;
        foreach (var (id, state) in changed)
        {
            All[id] = state;
            if (own is null && riders(state).Contains(uid)) own = id;
        }
        EventDispatcher.Instance.DispatchEvent(Mark.News, changed);
        return new RideNews(changed.Keys, own);
    }

    public override bool Holds(long uid) => All.Values.Any(state => riders(state).Contains(uid));
}
