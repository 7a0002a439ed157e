/*
 * Turns the text of a content attribute into a boxed value of a type known only at run time.
 * TryParse tests the type case by case, and hands vectors, lists and assets to their own readers.
 * Types that fit no earlier case go to their own IParsable implementation, through a delegate that
 * is built by reflection and cached per type. On failure, the description of the valid values ends
 * up in the error that ContentAttribute reports.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using System.Reflection;

namespace Engine;

/// <summary>Converts text in content files to values, such as numbers, vectors, lists and assets.</summary>
public static class ContentValue
{
    private static readonly MethodInfo ParseItself = typeof(ContentValue).GetMethod(
        nameof(TryParseParsable), BindingFlags.Static | BindingFlags.NonPublic)!;
    /// <summary>
    /// Null is cached too, for types that have no parser, so their interfaces aren't searched
    /// again.
    /// </summary>
    private static readonly ConcurrentDictionary<Type, Parser?> Parsers = [];

    private delegate bool Parser(string text, out object? value);

    /// <summary>Converts text to a value of the given type.</summary>
    /// <param name="expected">A description of the valid values, for an error message.</param>
    public static bool TryParse(string text, Type type, Assets assets, out object? value, out string expected)
    {
        // A float? is read as a float, because a boxed float can also be assigned to a float?
        // property.
        type = Nullable.GetUnderlyingType(type) ?? type;
        value = null;
        expected = "";
        if (type == typeof(string))
        {
            value = text.Replace("\\n", "\n");
            return true;
        }
        if (type == typeof(bool))
        {
            value = text == "true";
            expected = "\"true\" or \"false\"";
            return text is "true" or "false";
        }
        if (type.IsEnum)
        {
            expected = string.Join(", ", Enum.GetNames(type));
            // Enum.TryParse also accepts numbers, so text that starts with a digit, such as "2",
            // is refused here. Names match in any case.
            return !char.IsDigit(text.FirstOrDefault()) && Enum.TryParse(type, text, true, out value);
        }
        if (type == typeof(Vector2) || type == typeof(Vector3) || type == typeof(Vector4) || type == typeof(Quaternion))
            return TryParseVector(text, type, out value, out expected);
        if (ListType.GetItemType(type) is { } itemType) return TryParseList(text, type, itemType, assets, out value, out expected);
        // The result only says whether the type is an asset type. A missing or unreadable asset
        // gives null, and fails below with a message about the path.
        if (assets.FindIfAssetType(text, type, out value))
        {
            expected = $"the path of a {type.Name} that exists";
            return value is not null;
        }
        expected = $"a {type.Name}";
        if (Parsers.GetOrAdd(type, FindParser) is { } parse) return parse(text, out value);
        expected = $"nothing: a {type.Name} can't be written in content";
        return false;
    }

    private static Parser? FindParser(Type type) =>
        type.GetInterfaces().Any(i => i.IsGenericType && i.GetGenericTypeDefinition() == typeof(IParsable<>))
            ? ParseItself.MakeGenericMethod(type).CreateDelegate<Parser>()
            : null;

    private static bool TryParseParsable<T>(string text, out object? value) where T : IParsable<T>
    {
        var fits = T.TryParse(text, CultureInfo.InvariantCulture, out var parsed);
        value = parsed;
        return fits;
    }

    /// <summary>Reads a vector, or a rotation as pitch, yaw and roll in degrees. A single number sets all components.</summary>
    private static bool TryParseVector(string text, Type type, out object? value, out string expected)
    {
        var places = type == typeof(Vector2) ? 2 : type == typeof(Vector4) ? 4 : 3;
        expected = $"{places} numbers with blanks between them";
        value = null;
        Span<float> numbers = stackalloc float[4];
        var count = 0;
        foreach (var range in text.AsSpan().Split(' '))
        {
            var word = text.AsSpan()[range];
            if (word.IsEmpty) continue;
            // The count is checked before the number is stored, so an extra word fails instead of
            // being written past the last place.
            if (count == places || !float.TryParse(word, out numbers[count++])) return false;
        }
        // For a Vector3, "2" becomes (2, 2, 2), while "1 2" fails because it has neither one
        // number nor three.
        if (count == 1) numbers[1..places].Fill(numbers[0]);
        else if (count != places) return false;
        value = type == typeof(Vector2) ? new Vector2(numbers)
            : type == typeof(Vector3) ? new Vector3(numbers)
            : type == typeof(Vector4) ? new Vector4(numbers)
            : (object)Angle.ToRotation(new Vector3(numbers));
        return true;
    }

    /// <summary>Reads a list. Numbers and enum values are separated by spaces, and all other items by "|".</summary>
    private static bool TryParseList(string text, Type type, Type itemType, Assets assets, out object? value, out string expected)
    {
        var items = new List<object?>();
        value = null;
        expected = "";
        // Items such as vectors contain spaces themselves, so "1 2 3|4 5 6" gives two Vector3
        // items.
        var separator = itemType.IsPrimitive || itemType.IsEnum ? ' ' : '|';
        foreach (var word in text.Split(separator, StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            // One invalid item fails the whole list, and the error then describes the item. Empty
            // text has no items, and gives an empty list.
            if (!TryParse(word, itemType, assets, out var item, out expected)) return false;
            items.Add(item);
        }
        value = ListType.Create(type, items);
        return true;
    }
}
