using System.Collections;

namespace Engine;

/// <summary>The types of settings that hold several things: arrays and lists.</summary>
internal static class ListType
{
    /// <summary>What an array or a list holds; none for any other type.</summary>
    public static Type? ItemOf(Type type) =>
        type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0]
        : null;

    /// <summary>An array or a list with these items in it.</summary>
    public static IList Make(Type type, List<object?> items)
    {
        if (!type.IsArray)
        {
            var list = (IList)Activator.CreateInstance(type)!;
            foreach (var item in items) list.Add(item);
            return list;
        }
        var array = Array.CreateInstance(type.GetElementType()!, items.Count);
        for (var i = 0; i < items.Count; i++) array.SetValue(items[i], i);
        return array;
    }
}
