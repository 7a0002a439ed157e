using System.Collections.Concurrent;
using System.Reflection;

namespace Server;

/// <summary>
/// All that the park's subjects keep in memory, as it is before a piece of work. They need not care for what becomes of it when
/// the work fails half way: everything is put back in its place then.
/// </summary>
internal sealed class Memory
{
    private const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>These go on whatever happens, or undo their own changes.</summary>
    private static readonly Type[] Others = [typeof(ParkServer), typeof(Connection), typeof(AccountStore), typeof(Account)];

    private static readonly Func<object, object> CopyOf = typeof(object).GetMethod("MemberwiseClone", Own)!.CreateDelegate<Func<object, object>>();

    /// <summary>The fields of each type that lead on to something; none for what does not belong to the park's subjects.</summary>
    private static readonly ConcurrentDictionary<Type, FieldInfo[]?> Links = [];

    private readonly Dictionary<object, object> copies = new(ReferenceEqualityComparer.Instance);
    private readonly Stack<object> open = [];

    /// <summary>Remembers all that some things lead to.</summary>
    public void Take(params ReadOnlySpan<object> roots)
    {
        foreach (var root in roots) Reach(root);
        while (open.TryPop(out var thing))
        {
            if (thing is Array array) ReachAll(array);
            else Follow(thing);
        }
    }

    public void Restore()
    {
        foreach (var (thing, before) in copies)
        {
            if (thing is Array array) Array.Copy((Array)before, array, array.Length);
            else foreach (var field in FieldsOf(thing.GetType())) field.SetValue(thing, field.GetValue(before));
        }
    }

    /// <summary>The work is done.</summary>
    public void Clear() => copies.Clear();

    private static IEnumerable<FieldInfo> FieldsOf(Type type)
    {
        for (var level = type; level is not null; level = level.BaseType)
            foreach (var field in level.GetFields(Own)) yield return field;
    }

    /// <summary>The subjects' own classes, messages, and collections of them are what changes.</summary>
    private static FieldInfo[]? Find(Type type)
    {
        var isOwn = type.Assembly == typeof(Memory).Assembly && !Others.Contains(type);
        return isOwn || type.IsArray || type.IsValueType || type.IsAssignableTo(typeof(Google.Protobuf.IMessage)) || type.Namespace is "System.Collections.Generic" or "Google.Protobuf.Collections"
            ? [.. FieldsOf(type).Where(field => HasLinks(field.FieldType))] : null;
    }

    private static bool HasLinks(Type type) => type.IsValueType
        ? !type.IsPrimitive && !type.IsEnum && FieldsOf(type).Any(field => HasLinks(field.FieldType))
        : type != typeof(string) && type != typeof(Google.Protobuf.ByteString);

    private void Reach(object? thing)
    {
        switch (thing)
        {
            case null:
                return;
            case Delegate work:
                // What a timer or a listener will change.
                foreach (var one in Delegate.EnumerateInvocationList(work)) Reach(one.Target);
                return;
            case ValueType:
                Follow(thing);
                return;
        }
        if (Links.GetOrAdd(thing.GetType(), Find) is null || copies.ContainsKey(thing)) return;
        copies.Add(thing, CopyOf(thing));
        open.Push(thing);
    }

    private void Follow(object thing)
    {
        foreach (var link in Links.GetOrAdd(thing.GetType(), Find)!) Reach(link.GetValue(thing));
    }

    private void ReachAll(Array array)
    {
        if (!HasLinks(array.GetType().GetElementType()!)) return;
        foreach (var one in array) Reach(one);
    }
}
