/*
 * Describes each component class once through reflection and caches the result, so that adding,
 * copying and calling components needn't inspect the class again. GetFor builds or returns the
 * description, and its Hooks and Order decide which HookList calls a component and when. Templates
 * reach classes by name through TryFind, which sees only assemblies that were registered before.
 */
using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Engine;

/// <summary>The settings of a component class, and the methods such as OnFrame that it overrides.</summary>
public sealed class ComponentType
{
    private static readonly ConcurrentDictionary<Type, ComponentType> All = new();
    private static readonly ConcurrentDictionary<string, Type> ByName = new();
    private static readonly HashSet<Assembly> Registered = [];

    private static readonly (Hook Hook, string Method)[] HookMethods =
    [
        (Hook.Create, "OnCreate"), (Hook.Enable, "OnEnable"), (Hook.Start, "OnStart"), (Hook.Step, "OnStep"),
        (Hook.Frame, "OnFrame"), (Hook.AfterFrame, "OnAfterFrame"), (Hook.Disable, "OnDisable"),
        (Hook.Destroy, "OnDestroy"), (Hook.AppPause, "OnAppPause"),
    ];

    private readonly Lazy<Dictionary<string, Setting>> settings;
    private readonly Lazy<List<Setting>> all;

    private ComponentType(Type type)
    {
        Type = type;
        // The attribute is inherited, so a subclass without its own RunsAt keeps the order of its
        // base class.
        Order = type.GetCustomAttribute<RunsAtAttribute>()?.Order ?? 0;
        foreach (var (hook, name) in HookMethods)
        {
            var method = type.GetMethod(name, BindingFlags.Instance | BindingFlags.NonPublic, GetHookParameterTypes(hook));
            // The lookup returns the most derived override, so a class that overrides only OnFrame
            // gets just Hook.Frame, and HookList.Add skips it for the other methods.
            if (method?.DeclaringType != typeof(Component)) Hooks |= hook;
        }
        // Two settings whose names differ only in case make this throw when the settings are first
        // read.
        settings = new(() => Setting.FindSettings(type).ToDictionary(setting => setting.Name, StringComparer.OrdinalIgnoreCase));
        all = new(() => [.. Settings.Values]);
    }

    public Type Type { get; }

    public string Name => Type.Name;

    /// <summary>The settings by name. Templates may write the names in upper or lower case.</summary>
    public IReadOnlyDictionary<string, Setting> Settings => settings.Value;

    internal Hook Hooks { get; }

    internal int Order { get; }

    public static ComponentType GetFor(Type componentClass) =>
        All.GetOrAdd(componentClass, static componentClass => new ComponentType(componentClass));

    /// <summary>Makes the component classes of an assembly available to templates.</summary>
    public static void Register(Assembly assembly)
    {
        lock (Registered)
        {
            if (!Registered.Add(assembly)) return;
            // If two classes share a simple name, the one registered first keeps it.
            foreach (var type in assembly.GetTypes())
                if (type.IsSubclassOf(typeof(Component)) && !type.IsAbstract && !type.ContainsGenericParameters)
                    ByName.TryAdd(type.Name, type);
        }
    }

    /// <summary>Finds a component class by its name, in all registered assemblies.</summary>
    public static bool TryFind(string name, [NotNullWhen(true)] out ComponentType? type)
    {
        Register(typeof(ComponentType).Assembly);
        type = ByName.TryGetValue(name, out var found) ? GetFor(found) : null;
        return type is not null;
    }

    /// <summary>
    /// The class needs a public constructor without parameters. OnCreate runs later, from
    /// UpdateIsRunning.
    /// </summary>
    internal Component CreateComponent() => (Component)Activator.CreateInstance(Type)!;

    internal void CopySettings(Component from, Component to) => SettingsCopier.Copy(from.TemplateSettings ?? all.Value, from, to);

    /// <summary>
    /// GetMethod matches parameter types exactly. Without the bool, OnAppPause would come back as
    /// null and count as overridden in every class.
    /// </summary>
    private static Type[] GetHookParameterTypes(Hook hook) => hook is Hook.AppPause ? [typeof(bool)] : [];
}
