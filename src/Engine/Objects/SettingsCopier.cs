using System.Collections;

namespace Engine;

/// <summary>Copies settings from one component or <see cref="SettingGroup"/> to another.</summary>
internal static class SettingsCopier
{
    // PERF: Generated code would be twice as fast as reflection. However, generating it for each class would delay the first scene.
    public static void Copy(List<Setting> settings, object from, object to)
    {
        foreach (var setting in settings) setting.Set(to, GetCopiedValue(setting.Get(from)));
    }

    /// <summary>Returns a setting's value for the copy. If the value is an object that is being copied too, its copy is returned.</summary>
    private static object? GetCopiedValue(object? value) => value switch
    {
        SceneObject thing => thing.Copy ?? thing,
        Component component => component.Copy ?? component,
        SignalBase signal => signal.CopyWithBindings(),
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
