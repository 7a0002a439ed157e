using System.Collections;

namespace Engine;

/// <summary>Takes the settings of one component or group over to another.</summary>
internal static class SettingsCopier
{
    // PERF: by reflection. Code made for each class would be twice as quick, but all of it is made while the player waits
    // for the first scene.
    public static void Copy(List<Setting> settings, object from, object to)
    {
        foreach (var setting in settings) setting.Set(to, ValueFor(setting.Get(from)));
    }

    /// <summary>What a copy gets in place of an original's value: the copy of what was copied along, and lists of its own.</summary>
    private static object? ValueFor(object? value) => value switch
    {
        SceneObject thing => thing.Copy ?? thing,
        Component component => component.Copy ?? component,
        SignalBase signal => signal.CopyBindings(),
        SettingGroup group => group.Copy(),
        Array items => CopyOf(items),
        IList items => CopyOf(items),
        _ => value,
    };

    private static Array CopyOf(Array items)
    {
        var copy = (Array)items.Clone();
        if (!items.GetType().GetElementType()!.IsValueType)
            for (var i = 0; i < copy.Length; i++) copy.SetValue(ValueFor(items.GetValue(i)), i);
        return copy;
    }

    private static IList CopyOf(IList items)
    {
        var copy = (IList)Activator.CreateInstance(items.GetType())!;
        foreach (var item in items) copy.Add(ValueFor(item));
        return copy;
    }
}
