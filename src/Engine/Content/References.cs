
/*
 * Turns the text of a template setting into what it names: a scene object, a component on it, a
 * list of these, or a signal with its handlers bound. CanResolve picks the setting types that are
 * handled this way, and TryResolve branches on the type. The searches climb from the owning
 * object, so they need the finished object tree. Bad text gives false and a fault message for the
 * caller to report.
 */
namespace Engine;

/// <summary>
/// Finds the objects and event handlers that a template's settings refer to, such as "#title", "OnBuy" or "#list.OnPage(2)".
/// </summary>
internal static class References
{
    public static bool CanResolve(Type settingType) =>
        IsReference(settingType) || settingType.IsSubclassOf(typeof(SignalBase)) || ListType.GetItemType(settingType) is { } item
            && IsReference(item);

    /// <summary>
    /// Expects a type that CanResolve accepts. The value counts only if the result is true, since
    /// faulty handler text leaves a partly bound signal in it.
    /// </summary>
    public static bool TryResolve(string text, Type settingType, SceneObject owner, out object? value, out string fault)
    {
        value = null;
        if (settingType.IsSubclassOf(typeof(SignalBase))) return TryBindHandlers(text, settingType, owner, out value, out fault);
        if (ListType.GetItemType(settingType) is not { } itemType) return TryFindObject(text, settingType, owner, out value, out fault);

        var items = new List<object?>();
        // Spaces separate the names, so "#a #b" gives two items and empty text gives an empty
        // list. One bad name fails the whole list.
        foreach (var name in text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (!TryFindObject(name, itemType, owner, out var item, out fault)) return false;
            items.Add(item);
        }
        value = ListType.Create(settingType, items);
        fault = "";
        return true;
    }

    private static bool IsReference(Type type) => type == typeof(SceneObject) || type.IsSubclassOf(typeof(Component));

    private static bool TryFindObject(string text, Type type, SceneObject owner, out object? value, out string fault)
    {
        value = null;
        if (!text.StartsWith('#'))
        {
            fault = "expected \"#\" and the name of an object.";
            return false;
        }
        if (FindNearest(text[1..], owner) is not { } found)
        {
            fault = $"there is no object \"{text[1..]}\" in this file.";
            return false;
        }
        // A component setting takes the first component on the object that has its type or a
        // subclass of it.
        value = type == typeof(SceneObject) ? found : found.Components.FirstOrDefault(type.IsInstanceOfType);
        fault = value is null ? $"\"{found.Name}\" has no {type.Name}." : "";
        return value is not null;
    }

    /// <summary>
    /// Finds the nearest object with the given name. It searches below the starting object first, and then below its parents.
    /// </summary>
    private static SceneObject? FindNearest(string name, SceneObject start)
    {
        // For "list/row", the nearest "list" is chosen first and then searched for "row". If it
        // has none, no other "list" is tried.
        if (name.IndexOf('/') is > 0 and var slash) return FindNearest(name[..slash], start)?.FindBelow(name[(slash + 1)..]);
        for (var at = start; at is not null; at = at.Parent)
        {
            if (at.Name == name) return at;
            if (at.FindBelow(name) is { } found) return found;
        }
        return null;
    }

    private static bool TryBindHandlers(string text, Type signalType, SceneObject owner, out object? value, out string fault)
    {
        var signal = (SignalBase)Activator.CreateInstance(signalType)!;
        value = signal;
        foreach (var part in text.Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            var call = part;
            var at = owner;
            if (call.StartsWith('#'))
            {
                // In "#list.OnPage(2)", the first dot splits off "list" and leaves "OnPage(2)",
                // which gives the method "OnPage" and the argument 2. Without a dot, the text is
                // rejected.
                var dot = call.IndexOf('.');
                at = dot < 0 ? null : FindNearest(call[1..dot], owner);
                call = call[(dot + 1)..];
                if (at is null)
                {
                    fault = $"expected \"#object.Method\", and \"{part}\" names no object of this file.";
                    return false;
                }
            }
            var open = call.IndexOf('(');
            var argument = 0f;
            if (open >= 0 && !float.TryParse(call[(open + 1)..].TrimEnd(')'), out argument))
            {
                fault = $"expected a number in the brackets of \"{call}\".";
                return false;
            }
            var method = open < 0 ? call : call[..open];
            if (FindHandler(at, method, argument, includesParents: at == owner) is not { } binding)
            {
                fault = $"no component there or above has a handler \"{method}\" without parameters or with one number.";
                return false;
            }
            signal.AddBinding(binding);
        }
        fault = "";
        return true;
    }

    /// <summary>
    /// A plain method name is looked up on the owner and then on its parents, nearest first. If the
    /// text names another object, only that object is searched. The first component that yields a
    /// binding wins.
    /// </summary>
    private static Binding? FindHandler(SceneObject? start, string methodName, float argument, bool includesParents)
    {
        for (; start is not null; start = includesParents ? start.Parent : null)
            foreach (var component in start.Components)
                if (Binding.Create(component, methodName, argument) is { } binding) return binding;
        return null;
    }
}
