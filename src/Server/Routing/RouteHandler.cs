using System.Reflection;
using Google.Protobuf;

namespace Server;

/// <summary>Answers one route: reads the request, and calls the method with what its parameters ask for.</summary>
internal sealed class RouteHandler
{
    private readonly Feature feature;
    private readonly MethodInvoker method;
    private readonly MessageParser parser;
    private readonly bool needsPlayer;
    private readonly bool needsScene;

    public RouteHandler(Feature feature, MethodInfo method)
    {
        var types = method.GetParameters().Select(parameter => parameter.ParameterType).ToArray();
        (needsPlayer, needsScene) = types switch
        {
            [var who, _] when who == typeof(Connection) => (false, false),
            [var who, _] when who == typeof(Player) => (true, false),
            [var who, var where, _] when who == typeof(Player) && where == typeof(Scene) => (true, true),
            _ => throw new InvalidOperationException($"{method.DeclaringType!.Name}.{method.Name} does not take what a route handler takes."),
        };
        this.feature = feature;
        this.method = MethodInvoker.Create(method);
        parser = ((IMessage)Activator.CreateInstance(types[^1])!).Descriptor.Parser;
    }

    /// <returns>The reply, or why there is none; neither for a notify.</returns>
    public (IMessage? Reply, Refusal? Refusal) Handle(Connection connection, ByteString body)
    {
        var player = connection.Player;
        if (needsPlayer && player is null) return (null, Refusal.NotLoggedIn);
        if (needsScene && player!.Scene is null) return (null, Refusal.NotInScene);
        IMessage request;
        try
        {
            request = parser.ParseFrom(body);
        }
        catch (InvalidProtocolBufferException)
        {
            return (null, Refusal.Malformed);
        }

        var result = needsScene
            ? method.Invoke(feature, player, player!.Scene, request)
            : method.Invoke(feature, needsPlayer ? player : connection, request);
        return result is IAnswer answer ? (answer.Reply, answer.Refusal) : ((IMessage?)result, null);
    }
}
