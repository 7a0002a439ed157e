using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using Google.Protobuf;

namespace Server;

/// <summary>Rejects messages with extremely long texts or large floats, so that features needn't check this themselves.</summary>
internal static class MessageLimits
{
    /// <summary>Maximum value of a fractional number in a message, such as a coordinate.</summary>
    private const float MaxNumber = 10_000;

    /// <summary>Maximum number of messages in a list, because each one needs much more memory than it takes up in the request.</summary>
    private const int MaxMessages = 500;

    private static readonly ConcurrentDictionary<Type, PropertyInfo[]> CheckedProperties = [];

    /// <summary>Returns whether all texts and floats in a message are small enough.</summary>
    /// <param name="maxTextLength">Maximum length of a text, in characters.</param>
    public static bool IsWithinLimits(IMessage message, int maxTextLength)
    {
        // PERF: Use a loop instead of LINQ, because every movement of every player is checked here.
        foreach (var property in CheckedProperties.GetOrAdd(message.GetType(), FindCheckedProperties))
            if (!IsWithinLimits(property.GetValue(message), maxTextLength)) return false;
        return true;
    }

    private static bool IsWithinLimits(object? value, int maxTextLength) => value switch
    {
        string text => text.Length <= maxTextLength,
        // This also rejects NaN, because every comparison with it is false.
        float number => MathF.Abs(number) <= MaxNumber,
        IMessage inner => IsWithinLimits(inner, maxTextLength),
        IDictionary map => AreWithinLimits(map.Values, maxTextLength),
        IList list => AreWithinLimits(list, maxTextLength),
        _ => true,
    };

    private static bool AreWithinLimits(ICollection values, int maxTextLength)
    {
        var messages = 0;
        foreach (var value in values)
            if ((value is IMessage && ++messages > MaxMessages) || !IsWithinLimits(value, maxTextLength)) return false;
        return true;
    }

    private static PropertyInfo[] FindCheckedProperties(Type message) =>
    [
        .. message.GetProperties(BindingFlags.Instance | BindingFlags.Public)
            .Where(property => property.PropertyType == typeof(string) || property.PropertyType == typeof(float)
                || property.PropertyType.IsAssignableTo(typeof(IMessage)) || property.PropertyType.IsAssignableTo(typeof(IEnumerable)))
            .Where(property => property.PropertyType != typeof(ByteString)),
    ];
}
