using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using DefProto;
using Google.Protobuf;
using Type = System.Type;

namespace Platform;

/// <summary>
/// Shortens lists from the server that are too long. The client creates an object for most entries, so a faulty server could freeze the
/// game.
/// </summary>
internal static class ListLimits
{
    /// <summary>The size in bytes up to which a message isn't checked, because it can't contain a list that is too long.</summary>
    public const int Short = 500;

    private static readonly ConcurrentDictionary<Type, PropertyInfo[]> Parts = [];

    /// <summary>Removes surplus entries from all lists in a message.</summary>
    public static void Cut(IMessage message)
    {
        foreach (var part in Parts.GetOrAdd(message.GetType(), FindParts))
        {
            switch (part.GetValue(message))
            {
                case IMessage inner:
                    Cut(inner);
                    break;
                case IDictionary { Count: > 0 } map:
                    var most = MostOf(map.Values.Cast<object>().First());
                    if (map.Count > most)
                        foreach (var key in map.Keys.Cast<object>().Skip(most).ToList()) map.Remove(key);
                    CutAll(map.Values);
                    break;
                case IList { Count: > 0 } list:
                    for (var end = MostOf(list[0]); list.Count > end;) list.RemoveAt(list.Count - 1);
                    CutAll(list);
                    break;
            }
        }
    }

    /// <summary>Returns how many entries a list may have. No real park needs more.</summary>
    private static int MostOf(object? entry) => entry switch
    {
        // Allow fewer of these, because the game checks each pair of them for collisions.
        AirdropState.Types.Plane => 10,
        TankBattle.Types.Tank or TankBattle.Types.Bullet => 60,
        IMessage => 400,
        _ => 10_000,
    };

    private static void CutAll(ICollection entries)
    {
        foreach (var inner in entries.OfType<IMessage>()) Cut(inner);
    }

    private static PropertyInfo[] FindParts(Type message) =>
    [
        .. message.GetProperties(BindingFlags.Instance | BindingFlags.Public).Where(
            part => part.PropertyType.IsAssignableTo(typeof(IMessage)) || part.PropertyType.IsAssignableTo(typeof(ICollection))),
    ];
}
