using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using Google.Protobuf;

namespace Platform;

/// <summary>
/// Holds the lists that a server sends to what a game can show, as most entries become things in the world, rows and windows. Of what a
/// number alone asks for, the world itself makes only so many.
/// </summary>
internal static class LongLists
{
    /// <summary>No park has a longer list. An entry takes a byte at least, so a shorter message can't have one.</summary>
    public const int Most = 1000;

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
                case IDictionary map:
                    foreach (var key in map.Keys.Cast<object>().Skip(Most).ToList()) map.Remove(key);
                    CutAll(map.Values);
                    break;
                case IList list:
                    while (list.Count > Most) list.RemoveAt(list.Count - 1);
                    CutAll(list);
                    break;
            }
        }
    }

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
