using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using System.Runtime.InteropServices;

namespace Server;

/// <summary>
/// All that the park's subjects keep in memory, as it is before a piece of work. They need not care for what becomes of it when
/// the work fails half way: everything is put back in its place then.
/// </summary>
internal sealed class Memory
{
    private const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>These go on whatever happens, or undo their own changes.</summary>
    private static readonly Type[] others = [typeof(ParkServer), typeof(Connection), typeof(AccountStore), typeof(Account)];

    private static readonly Func<object, object> copy = typeof(object).GetMethod("MemberwiseClone", Own)!.CreateDelegate<Func<object, object>>();
    private static readonly ConcurrentDictionary<Type, Walk<object>?> walks = [];

    private readonly Dictionary<object, object> copies = new(ReferenceEqualityComparer.Instance);
    private readonly Stack<(object Thing, Walk<object> Walk)> open = [];

    /// <summary>Reaches all that a thing leads to.</summary>
    private delegate void Walk<T>(ref T thing, Memory memory);

    /// <summary>Remembers all that some things lead to.</summary>
    public void Take(params ReadOnlySpan<object> roots)
    {
        foreach (var root in roots) Reach(root);
        while (open.TryPop(out var next)) next.Walk(ref next.Thing, this);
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

    /// <returns>None for what does not belong to the park's subjects: their own classes, messages, and collections of them.</returns>
    private static Walk<object>? Find(Type type)
    {
        if (type.IsArray) return Make(nameof(WalkArray), type.GetElementType()!);
        var isOwn = type.Assembly == typeof(Memory).Assembly && !others.Contains(type);
        return isOwn || type.IsAssignableTo(typeof(Google.Protobuf.IMessage)) || type.Namespace is "System.Collections.Generic" or "Google.Protobuf.Collections"
            ? Make(nameof(WalkObject), type) : null;

        static Walk<object> Make(string name, Type type) =>
            typeof(Memory).GetMethod(name, BindingFlags.Static | BindingFlags.NonPublic)!.MakeGenericMethod(type).CreateDelegate<Walk<object>>();
    }

    private static void WalkObject<T>(ref object thing, Memory memory)
    {
        var own = (T)thing;
        Links<T>.Walk?.Invoke(ref own, memory);
    }

    private static void WalkArray<T>(ref object thing, Memory memory)
    {
        if (!typeof(T).IsValueType)
        {
            foreach (var one in (Array)thing) memory.Reach(one);
        }
        else if (Links<T>.Walk is { } walk)
        {
            foreach (ref var one in ((T[])thing).AsSpan()) walk(ref one, memory);
        }
    }

    private void Reach(object? thing)
    {
        if (thing is null) return;
        if (thing is Delegate work)
        {
            // What a timer or a listener will change.
            foreach (var one in Delegate.EnumerateInvocationList(work)) Reach(one.Target);
            return;
        }
        if (walks.GetOrAdd(thing.GetType(), Find) is not { } walk) return;
        ref var before = ref CollectionsMarshal.GetValueRefOrAddDefault(copies, thing, out var isKnown);
        if (isKnown) return;
        before = copy(thing);
        open.Push((thing, walk));
    }

    /// <summary>The way through the fields of one type. Looking them up each time would take too long.</summary>
    private static class Links<T>
    {
        /// <summary>None when nothing hangs on it.</summary>
        public static readonly Walk<T>? Walk = Make();

        private static Walk<T>? Make()
        {
            var (thing, memory) = (Expression.Parameter(typeof(T).MakeByRefType()), Expression.Parameter(typeof(Memory)));
            var calls = new List<Expression>();
            Add(thing);
            return calls.Count == 0 ? null : Expression.Lambda<Walk<T>>(Expression.Block(calls), thing, memory).Compile();

            void Add(Expression holder)
            {
                foreach (var field in FieldsOf(holder.Type))
                {
                    var value = Expression.Field(holder, field);
                    if (field.FieldType is { IsPrimitive: true } or { IsEnum: true } or { IsPointer: true } || field.FieldType == typeof(string)) continue;
                    if (field.FieldType.IsValueType) Add(value);
                    else calls.Add(Expression.Call(memory, typeof(Memory).GetMethod(nameof(Reach), Own)!, value));
                }
            }
        }
    }
}
