using System.Collections.Concurrent;

namespace Engine;

/// <summary>
/// Settings that belong together, such as a button and its text. Templates write them as an element inside the component's element.
/// </summary>
public abstract class SettingGroup
{
    private static readonly ConcurrentDictionary<Type, List<Setting>> Settings = new();

    internal SettingGroup Copy()
    {
        var copy = (SettingGroup)MemberwiseClone();
        SettingsCopier.Copy(Settings.GetOrAdd(GetType(), static type => [.. Setting.AllOf(type)]), this, copy);
        return copy;
    }
}
