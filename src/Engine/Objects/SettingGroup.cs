using System.Collections.Concurrent;

namespace Engine;

/// <summary>Settings that belong together, such as a button and its text. In a template, they share one XML element.</summary>
public abstract class SettingGroup
{
    private static readonly ConcurrentDictionary<Type, List<Setting>> Settings = new();

    internal SettingGroup Copy()
    {
        var copy = (SettingGroup)MemberwiseClone();
        SettingsCopier.Copy(Settings.GetOrAdd(GetType(), static type => [.. Setting.FindSettings(type)]), this, copy);
        return copy;
    }
}
