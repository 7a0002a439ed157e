using System.Reflection;
using Google.Protobuf;

namespace Server;

/// <summary>Handles the requests to one route. It reads each request, and calls the feature's method with it.</summary>
internal sealed class RouteHandler
{
    private readonly Feature feature;
    private readonly MethodInvoker method;
    private readonly MessageParser parser;
    private readonly int maxBytes;
    private readonly int maxTextLength;
    private readonly bool needsPlayer;
    private readonly bool needsScene;
    private bool savesData;
    private TimeSpan usualTime;

    public RouteHandler(Feature feature, MethodInfo method, RouteAttribute route)
    {
        var types = method.GetParameters().Select(parameter => parameter.ParameterType).ToArray();
        (needsPlayer, needsScene) = types switch
        {
            [var caller, _] when caller == typeof(Connection) => (false, false),
            [var caller, _] when caller == typeof(Player) => (true, false),
            [var caller, var scene, _] when caller == typeof(Player) && scene == typeof(Scene) => (true, true),
            _ =>
                throw new InvalidOperationException(
                    $"{method.DeclaringType!.Name}.{method.Name} does not take what a route handler takes."),
        };
        (this.feature, maxBytes, maxTextLength) = (feature, route.MaxBytes, route.MaxTextLength);
        (RequiresDisk, LimitsTraffic) = (route.RequiresDisk, route.LimitsTraffic);
        this.method = MethodInvoker.Create(method);
        // Get the parser by reflection, because message descriptors would slow down the server's start. Discard unknown fields, so that
        // they are never saved.
        parser = ((MessageParser)types[^1].GetProperty("Parser")!.GetValue(null)!).WithDiscardUnknownFields(true);
    }

    public bool RequiresDisk { get; }

    public bool LimitsTraffic { get; }

    /// <summary>
    /// Whether requests to this route are usually quick. Routes that save data never count as quick, because they may have to wait for the
    /// disk.
    /// </summary>
    public bool IsQuick => usualTime < ClientQuota.QuickWorkTime && !savesData;

    /// <summary>
    /// Updates how long requests to this route usually take. A single slow request hardly counts, because something else may have delayed
    /// it.
    /// </summary>
    public void UpdateUsualTime(TimeSpan duration, bool hasSavedData)
    {
        savesData |= hasSavedData;
        if (duration > ClientQuota.MaxWorkTime) duration = ClientQuota.MaxWorkTime;
        usualTime = duration < usualTime ? duration : usualTime + (duration - usualTime) / 50;
    }

    /// <summary>
    /// Handles a request, and returns either the reply or the reason for a refusal. Both are null if the route has no reply.
    /// </summary>
    public (IMessage? Reply, Refusal? Refusal) HandleRequest(Connection connection, ByteString body)
    {
        var player = connection.Player;
        if (needsPlayer && player is null) return (null, Refusal.NotLoggedIn);
        if (needsScene && player!.Scene is null) return (null, Refusal.NotInScene);
        if (body.Length > maxBytes) return (null, Refusal.Malformed);
        IMessage request;
        try
        {
            request = parser.ParseFrom(body);
        }
        catch (InvalidProtocolBufferException)
        {
            return (null, Refusal.Malformed);
        }
        if (!MessageLimits.IsWithinLimits(request, maxTextLength)) return (null, Refusal.Malformed);

        var result = needsScene
            ? method.Invoke(feature, player, player!.Scene, request)
            : method.Invoke(feature, needsPlayer ? player : connection, request);
        return result is IAnswer answer ? (answer.Reply, answer.Refusal) : ((IMessage?)result, null);
    }
}
