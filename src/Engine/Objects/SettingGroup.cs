using System.Collections.Concurrent;

namespace Engine;

/// <summary>Settings that belong together, such as a button with its text, written as an element inside their component's.</summary>
public abstract class SettingGroup
{
    private static readonly ConcurrentDictionary<Type, Action<object, object>> Copiers = new();

    internal SettingGroup Copy()
    {
        var copy = (SettingGroup)MemberwiseClone();
        Copiers.GetOrAdd(GetType(), static type => SettingsCopier.Make(type, Setting.AllOf(type)))(this, copy);
        return copy;
    }
}
