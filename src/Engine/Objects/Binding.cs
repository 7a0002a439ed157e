using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;

namespace Engine;

/// <summary>A component's method chosen by name in a template or a clip, with an optional number.</summary>
public sealed class Binding
{
    private static readonly ConcurrentDictionary<(Type, string), Action<Component, float>?> Methods = new();

    private readonly Action<Component, float> call;

    private Binding(Component target, string method, float argument, Action<Component, float> call)
    {
        Target = target;
        Method = method;
        Argument = argument;
        this.call = call;
    }

    public Component Target { get; }

    public string Method { get; }

    public float Argument { get; }

    /// <summary>Binds to a method without parameters or with one number; none when the component has no such method.</summary>
    public static Binding? To(Component target, string method, float argument = 0) =>
        Find(target.GetType(), method) is { } call ? new Binding(target, method, argument, call) : null;

    /// <summary>The way to call a method of a component class by name.</summary>
    public static Action<Component, float>? Find(Type type, string method) => Methods.GetOrAdd((type, method), static key => Build(key.Item1, key.Item2));

    public void Invoke()
    {
        if (Target.IsAlive) call(Target, Argument);
    }

    internal Binding Copy() => new(Target.Copy ?? Target, Method, Argument, call);

    private static Action<Component, float>? Build(Type type, string name)
    {
        const BindingFlags Any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        for (var at = type; at is not null && at != typeof(Component); at = at.BaseType)
        {
            foreach (var method in at.GetMethods(Any))
            {
                if (method.Name != name || method.IsGenericMethod) continue;
                var parameters = method.GetParameters();
                if (parameters.Length > 1 || parameters.Length == 1 && !IsNumber(parameters[0].ParameterType)) continue;
                var target = Expression.Parameter(typeof(Component));
                var argument = Expression.Parameter(typeof(float));
                Expression[] values = parameters.Length == 0 ? [] : [Expression.Convert(argument, parameters[0].ParameterType)];
                Expression call = Expression.Call(Expression.Convert(target, at), method, values);
                return Expression.Lambda<Action<Component, float>>(call, target, argument).Compile();
            }
        }
        return null;
    }

    private static bool IsNumber(Type type) => type == typeof(int) || type == typeof(float) || type.IsEnum;
}
