using System.Reflection;
using Google.Protobuf;

namespace Server;

/// <summary>Answers one route: reads the request, and calls the method with what its parameters ask for.</summary>
internal sealed class RouteHandler
{
    private readonly Feature feature;
    private readonly MethodInvoker method;
    private readonly MessageParser parser;
    private readonly int longest;
    private readonly int longestText;
    private readonly bool needsPlayer;
    private readonly bool needsScene;
    private bool stores;
    private TimeSpan usualTime;

    public RouteHandler(Feature feature, MethodInfo method, RouteAttribute route)
    {
        var types = method.GetParameters().Select(parameter => parameter.ParameterType).ToArray();
        (needsPlayer, needsScene) = types switch
        {
            [var who, _] when who == typeof(Connection) => (false, false),
            [var who, _] when who == typeof(Player) => (true, false),
            [var who, var where, _] when who == typeof(Player) && where == typeof(Scene) => (true, true),
            _ =>
                throw new InvalidOperationException(
                    $"{method.DeclaringType!.Name}.{method.Name} does not take what a route handler takes."),
        };
        (this.feature, longest, longestText, Keeps) = (feature, route.Longest, route.LongestText, route.RequiresDisk);
        this.method = MethodInvoker.Create(method);
        // Its descriptor has the parser as well, but making all descriptors holds up the start.
        // What no message knows would be kept, and passed on with it.
        parser = ((MessageParser)types[^1].GetProperty("Parser")!.GetValue(null)!).WithDiscardUnknownFields(true);
    }

    public bool Keeps { get; }

    /// <summary>What stores something may have to wait for the disk, however little it is.</summary>
    public bool IsQuick => usualTime < ClientQuota.QuickWork && !stores;

    /// <summary>Many things hold up a short piece of work; nothing makes a long one short.</summary>
    public void Learn(TimeSpan work, bool hasStored)
    {
        stores |= hasStored;
        if (work > ClientQuota.LongestWork) work = ClientQuota.LongestWork;
        usualTime = work < usualTime ? work : usualTime + (work - usualTime) / 50;
    }

    /// <returns>The reply, or why there is none; neither for a notify.</returns>
    public (IMessage? Reply, Refusal? Refusal) Handle(Connection connection, ByteString body)
    {
        var player = connection.Player;
        if (needsPlayer && player is null) return (null, Refusal.NotLoggedIn);
        if (needsScene && player!.Scene is null) return (null, Refusal.NotInScene);
        if (body.Length > longest) return (null, Refusal.Malformed);
        IMessage request;
        try
        {
            request = parser.ParseFrom(body);
        }
        catch (InvalidProtocolBufferException)
        {
            return (null, Refusal.Malformed);
        }
        if (!MessageLimits.Fits(request, longestText)) return (null, Refusal.Malformed);

        var result = needsScene
            ? method.Invoke(feature, player, player!.Scene, request)
            : method.Invoke(feature, needsPlayer ? player : connection, request);
        return result is IAnswer answer ? (answer.Reply, answer.Refusal) : ((IMessage?)result, null);
    }
}
