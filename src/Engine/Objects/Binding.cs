using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// A method call from a template or an animation, such as the action of a button. The method can have one number as its argument.
/// </summary>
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

    /// <summary>Creates a binding to a method that takes one number or nothing. Returns null if the component has no such method.</summary>
    public static Binding? Create(Component target, string method, float argument = 0) =>
        FindMethod(target.GetType(), method) is { } call ? new Binding(target, method, argument, call) : null;

    /// <summary>Returns a function that calls the named method on a component, or null if the class has no such method.</summary>
    public static Action<Component, float>? FindMethod(Type componentType, string methodName) => Methods.GetOrAdd(
        (componentType, methodName), static key => CreateCaller(key.Item1, key.Item2));

    public void Invoke()
    {
        if (Target.IsAlive) call(Target, Argument);
    }

    internal Binding Copy() => new(Target.Copy ?? Target, Method, Argument, call);

    private static Action<Component, float>? CreateCaller(Type componentType, string methodName)
    {
        const BindingFlags Any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        for (var at = componentType; at is not null && at != typeof(Component); at = at.BaseType)
        {
            foreach (var method in at.GetMethods(Any))
            {
                if (method.Name != methodName || method.IsGenericMethod || method.ReturnType != typeof(void)) continue;
                var parameters = method.GetParameters();
                if (parameters.Length > 1 || parameters.Length == 1 && !IsNumber(parameters[0].ParameterType)) continue;
                var maker = typeof(Binding).GetMethod(
                    parameters.Length == 0 ? nameof(Call) : nameof(CallWithNumber), BindingFlags.Static | BindingFlags.NonPublic)!;
                Type[] types = parameters.Length == 0 ? [at] : [at, parameters[0].ParameterType];
                return maker.MakeGenericMethod(types).CreateDelegate<Func<MethodInfo, Action<Component, float>>>()(method);
            }
        }
        return null;
    }

    private static Action<Component, float> Call<T>(MethodInfo method) where T : Component
    {
        var call = method.CreateDelegate<Action<T>>();
        return (target, _) => call((T)target);
    }

    private static Action<Component, float> CallWithNumber<T, TNumber>(MethodInfo method) where T : Component where TNumber : struct
    {
        var call = method.CreateDelegate<Action<T, TNumber>>();
        if (typeof(TNumber) == typeof(float)) return (target, number) => call((T)target, Unsafe.BitCast<float, TNumber>(number));
        return (target, number) => call((T)target, Unsafe.BitCast<int, TNumber>((int)number));
    }

    /// <summary>Returns whether a parameter can take a number. This includes enums that are stored as an int.</summary>
    private static bool IsNumber(Type type) =>
        type == typeof(int) || type == typeof(float) || type.IsEnum && type.GetEnumUnderlyingType() == typeof(int);
}
