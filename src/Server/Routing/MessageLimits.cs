using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using Google.Protobuf;

namespace Server;

/// <summary>
/// Holds what clients say to what the game has. Much of it is kept, sent on to everybody and reckoned with, so no subject of the park
/// has to ask itself what a text of a million letters does there, or a step to the end of the world.
/// </summary>
internal static class MessageLimits
{
    /// <summary>No scene reaches so far, and nothing in it is so fast.</summary>
    private const float Farthest = 10_000;

    private static readonly ConcurrentDictionary<Type, PropertyInfo[]> Parts = [];

    /// <param name="longestText">As it is kept, with all blanks.</param>
    public static bool Fits(IMessage message, int longestText)
    {
        // PERF: a loop, as each step of each player comes through here.
        foreach (var part in Parts.GetOrAdd(message.GetType(), FindParts))
            if (!Fits(part.GetValue(message), longestText)) return false;
        return true;
    }

    private static bool Fits(object? value, int longestText) => value switch
    {
        string text => text.Length <= longestText,
        // Also what is no number.
        float number => MathF.Abs(number) <= Farthest,
        IMessage inner => Fits(inner, longestText),
        IDictionary map => FitAll(map.Values, longestText),
        IList list => FitAll(list, longestText),
        _ => true,
    };

    private static bool FitAll(ICollection values, int longestText)
    {
        foreach (var value in values)
            if (!Fits(value, longestText)) return false;
        return true;
    }

    private static PropertyInfo[] FindParts(Type message) =>
    [
        .. message.GetProperties(BindingFlags.Instance | BindingFlags.Public)
            .Where(part => part.PropertyType == typeof(string) || part.PropertyType == typeof(float)
                || part.PropertyType.IsAssignableTo(typeof(IMessage)) || part.PropertyType.IsAssignableTo(typeof(IEnumerable)))
            .Where(part => part.PropertyType != typeof(ByteString)),
    ];
}
