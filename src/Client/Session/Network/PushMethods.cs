using System.Reflection;
using Google.Protobuf;
using Platform;

namespace GameServer;

/// <summary>Finds all methods that handle messages from the server.</summary>
internal static class PushMethods
{
    private const BindingFlags InstanceMethods = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    public static IReadOnlyList<Push> All { get; } =
    [
        .. from method in typeof(GameService).GetMethods(InstanceMethods)
           from mark in method.GetCustomAttributes<PushAttribute>()
           select Push.Create(mark, method),
    ];

    internal abstract class Push
    {
        public static Push Create(PushAttribute attribute, MethodInfo handlerMethod) =>
            (Push)Activator.CreateInstance(
                typeof(Push<>).MakeGenericType(handlerMethod.GetParameters()[0].ParameterType), attribute, handlerMethod)!;

        public abstract void Bind(GameService service, GameLink link);
    }

    private sealed class Push<T>(PushAttribute mark, MethodInfo method) : Push where T : IMessage<T>, new()
    {
        public override void Bind(GameService service, GameLink link)
        {
            var handler = method.CreateDelegate<Action<T>>(service);
            if (mark.IsUrgent) link.SetUrgentHandler(mark.Route, handler);
            else link.SetHandler(mark.Route, handler);
        }
    }
}
