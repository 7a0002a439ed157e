using System.Linq.Expressions;
using System.Reflection;

namespace Engine;

/// <summary>Builds, once for each class, the code that takes one component's or group's settings over to another.</summary>
internal static class SettingsCopier
{
    public static Action<object, object> Make(Type type, IEnumerable<Setting> settings)
    {
        var from = Expression.Parameter(typeof(object));
        var to = Expression.Parameter(typeof(object));
        var source = Expression.Variable(type);
        var target = Expression.Variable(type);
        var steps = new List<Expression>
        {
            Expression.Assign(source, Expression.Convert(from, type)),
            Expression.Assign(target, Expression.Convert(to, type)),
        };
        foreach (var setting in settings)
        {
            Expression value = Expression.Field(source, setting.Field);
            if (Mapper(setting.Type) is { } mapper) value = Expression.Call(mapper, value);
            steps.Add(Expression.Assign(Expression.Field(target, setting.Field), value));
        }
        return Expression.Lambda<Action<object, object>>(Expression.Block([source, target], steps), from, to).Compile();
    }

    /// <summary>The method that makes a copy's value from an original's; none where both may share it.</summary>
    private static MethodInfo? Mapper(Type type)
    {
        if (type == typeof(SceneObject)) return Method(nameof(MapObject));
        if (type.IsSubclassOf(typeof(Component))) return Method(nameof(MapComponent), type);
        if (type.IsSubclassOf(typeof(SignalBase))) return Method(nameof(MapSignal), type);
        if (type.IsSubclassOf(typeof(SettingGroup))) return Method(nameof(MapGroup), type);
        if (type.IsArray && type.GetArrayRank() == 1) return Method(nameof(MapArray), type.GetElementType()!);
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>)) return Method(nameof(MapList), type.GetGenericArguments()[0]);
        return null;
    }

    private static MethodInfo Method(string name, params Type[] types)
    {
        var method = typeof(SettingsCopier).GetMethod(name, BindingFlags.Static | BindingFlags.NonPublic)!;
        return types.Length == 0 ? method : method.MakeGenericMethod(types);
    }

    private static SceneObject? MapObject(SceneObject? value) => value?.Copy ?? value;

    private static T? MapComponent<T>(T? value) where T : Component => (T?)(value?.Copy ?? value);

    private static T? MapSignal<T>(T? value) where T : SignalBase => (T?)value?.CopyBindings();

    private static T? MapGroup<T>(T? value) where T : SettingGroup => (T?)value?.Copy();

    private static T[]? MapArray<T>(T[]? values) => values is null ? null : Array.ConvertAll(values, MapItem);

    private static List<T>? MapList<T>(List<T>? values) => values?.ConvertAll(MapItem);

    private static T MapItem<T>(T item) => item switch
    {
        SceneObject { Copy: T copy } => copy,
        Component { Copy: T copy } => copy,
        SettingGroup group => (T)(object)group.Copy(),
        _ => item,
    };
}
