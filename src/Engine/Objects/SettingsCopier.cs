using System.Collections;

namespace Engine;

/// <summary>Copies the settings of one component or group of settings to another.</summary>
internal static class SettingsCopier
{
    // PERF: Generated code would be twice as fast as reflection. However, generating it for each class would delay the first scene.
    public static void Copy(List<Setting> settings, object from, object to)
    {
        foreach (var setting in settings) setting.Set(to, GetCopiedValue(setting.Get(from)));
    }

    /// <summary>
    /// Returns the value that a copy gets. If it refers to an object that is copied as well, the result is that object's copy. Lists are
    /// copied, too.
    /// </summary>
    private static object? GetCopiedValue(object? value) => value switch
    {
        SceneObject thing => thing.Copy ?? thing,
        Component component => component.Copy ?? component,
        SignalBase signal => signal.CopyBindings(),
        SettingGroup group => group.Copy(),
        Array items => CopyItems(items),
        IList items => CopyItems(items),
        _ => value,
    };

    private static Array CopyItems(Array items)
    {
        var copy = (Array)items.Clone();
        if (!items.GetType().GetElementType()!.IsValueType)
            for (var i = 0; i < copy.Length; i++) copy.SetValue(GetCopiedValue(items.GetValue(i)), i);
        return copy;
    }

    private static IList CopyItems(IList items)
    {
        var copy = (IList)Activator.CreateInstance(items.GetType())!;
        foreach (var item in items) copy.Add(GetCopiedValue(item));
        return copy;
    }
}
