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
    /// <summary>The size in bytes up to which a message isn't checked, because it has no room for long lists.</summary>
    public const int UncheckedSize = 500;

    private static readonly ConcurrentDictionary<Type, PropertyInfo[]> CheckedProperties = [];

    /// <summary>Removes surplus entries from all lists in a message.</summary>
    public static void ShortenLists(IMessage message)
    {
        foreach (var part in CheckedProperties.GetOrAdd(message.GetType(), FindCheckedProperties))
        {
            switch (part.GetValue(message))
            {
                case IMessage inner:
                    ShortenLists(inner);
                    break;
                case IDictionary { Count: > 0 } map:
                    var most = GetMaxEntries(map.Values.Cast<object>().First());
                    if (map.Count > most)
                        foreach (var key in map.Keys.Cast<object>().Skip(most).ToList()) map.Remove(key);
                    ShortenListsInEntries(map.Values);
                    break;
                case IList { Count: > 0 } list:
                    for (var end = GetMaxEntries(list[0]); list.Count > end;) list.RemoveAt(list.Count - 1);
                    ShortenListsInEntries(list);
                    break;
            }
        }
    }

    /// <summary>
    /// Returns the maximum number of entries in a list, which depends on the type of the entries. No real park needs more.
    /// </summary>
    private static int GetMaxEntries(object? entry) => entry switch
    {
        // Allow fewer planes, tanks and bullets, because tanks, bullets and the boxes that planes drop are checked for collisions with each
        // other.
        AirdropState.Types.Plane => 10,
        TankBattle.Types.Tank or TankBattle.Types.Bullet => 60,
        IMessage => 400,
        _ => 10_000,
    };

    private static void ShortenListsInEntries(ICollection entries)
    {
        foreach (var inner in entries.OfType<IMessage>()) ShortenLists(inner);
    }

    private static PropertyInfo[] FindCheckedProperties(Type messageType) =>
    [
        .. messageType.GetProperties(BindingFlags.Instance | BindingFlags.Public).Where(
            part => part.PropertyType.IsAssignableTo(typeof(IMessage)) || part.PropertyType.IsAssignableTo(typeof(ICollection))),
    ];
}
