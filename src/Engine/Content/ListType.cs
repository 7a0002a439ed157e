using System.Collections;

namespace Engine;

/// <summary>Handles settings that contain several values, in an array or a list.</summary>
internal static class ListType
{
    /// <summary>Returns the type of the items in an array or a list, or null for any other type.</summary>
    public static Type? GetItemType(Type type) =>
        type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0]
        : null;

    /// <summary>Creates an array or a list with the given items.</summary>
    public static IList Create(Type listType, List<object?> items)
    {
        if (!listType.IsArray)
        {
            var list = (IList)Activator.CreateInstance(listType)!;
            foreach (var item in items) list.Add(item);
            return list;
        }
        var array = Array.CreateInstance(listType.GetElementType()!, items.Count);
        for (var i = 0; i < items.Count; i++) array.SetValue(items[i], i);
        return array;
    }
}
