using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using DefProto;
using Google.Protobuf;
using Type = System.Type;

namespace Platform;

/// <summary>
/// Holds the lists that a server sends to what a game can show, as most entries become things in the world, rows and windows. Of what a
/// number alone asks for, the world itself makes only so many.
/// </summary>
internal static class ListLimits
{
    /// <summary>The bytes of a message that has no room for a long one.</summary>
    public const int Short = 500;

    private static readonly ConcurrentDictionary<Type, PropertyInfo[]> Parts = [];

    /// <summary>Takes away what comes beyond, in whatever the message holds.</summary>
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

    /// <summary>No park has more.</summary>
    private static int MostOf(object? entry) => entry switch
    {
        // They run into each other: twice as many take four times as long.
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
