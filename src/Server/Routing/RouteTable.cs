/*
 * Turns feature methods that carry a RouteAttribute into delegates that take a connection and the
 * raw bytes of a request, and files them by path. Add does the reflection up front: Make reads
 * each signature and closes one of three generic makers over its types. A request then needs only
 * Find and a call of the delegate, which determines the caller, parses the body, runs the
 * feature's method and returns a refusal or null, with any reply in the out parameter.
 */
using System.Reflection;
using Google.Protobuf;

namespace Server;

/// <summary>All routes that the features of one server handle, found by their <see cref="RouteAttribute"/>.</summary>
internal sealed class RouteTable
{
    private readonly Dictionary<string, RouteHandler> handlers = [];

    public IEnumerable<string> Paths => handlers.Keys;

    public RouteHandler? Find(string path) => handlers.GetValueOrDefault(path);

    /// <summary>
    /// Methods that aren't public count too. A path that is already taken makes the dictionary
    /// throw, so two methods can't share a route.
    /// </summary>
    public void Add(Feature feature)
    {
        const BindingFlags Any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
        foreach (var method in feature.GetType().GetMethods(Any))
            if (method.GetCustomAttribute<RouteAttribute>() is { } route) handlers.Add(route.Path, Make(feature, method));
    }

    private static RouteHandler Make(Feature feature, MethodInfo method)
    {
        var parameters = method.GetParameters();
        if (parameters.Length != 2) throw Misfit(method);
        var who = parameters[0].ParameterType;
        var request = parameters[1].ParameterType;
        var answer = method.ReturnType;
        // Unwraps Answer<T> to T and leaves other return types alone, so equality with the return
        // type below means that the method returns its message directly.
        var reply = answer.IsGenericType && answer.GetGenericTypeDefinition() == typeof(Answer<>) ? answer.GetGenericArguments()[0] : answer;
        if (who != typeof(Player) && who != typeof(Connection)) throw Misfit(method);

        // For example, NoticeBoard.GetNotice returns SCRoomSceneNotice itself, so it gets
        // MakeRequest with Player, CSRoomSceneNotice and SCRoomSceneNotice. Types that break a
        // maker's constraints throw here, while routes are being added.
        var maker = answer == typeof(void) ? nameof(MakeNotify) : answer == reply ? nameof(MakeRequest) : nameof(MakeAnswer);
        Type[] types = answer == typeof(void) ? [who, request] : [who, request, reply];
        return (RouteHandler)typeof(RouteTable).GetMethod(maker, BindingFlags.Static | BindingFlags.NonPublic)!.MakeGenericMethod(types).Invoke(null, [feature, method])!;
    }

    private static InvalidOperationException Misfit(MethodInfo method) =>
        new($"{method.DeclaringType!.Name}.{method.Name} must take a player or a connection, and a request.");

    private static RouteHandler MakeNotify<TWho, TRequest>(Feature feature, MethodInfo method)
        where TWho : class
        where TRequest : IMessage<TRequest>, new()
    {
        var handle = method.CreateDelegate<Action<TWho, TRequest>>(feature);
        return (connection, body, out reply) =>
        {
            reply = null;
            if (Who<TWho>(connection) is not { } who) return Refusal.NotLoggedIn;
            handle(who, Parse<TRequest>(body));
            return null;
        };
    }

    private static RouteHandler MakeRequest<TWho, TRequest, TReply>(Feature feature, MethodInfo method)
        where TWho : class
        where TRequest : IMessage<TRequest>, new()
        where TReply : class, IMessage<TReply>
    {
        var handle = method.CreateDelegate<Func<TWho, TRequest, TReply>>(feature);
        // The lambda is needed because it converts the returned message to an Answer, which a
        // change of delegate type can't do.
        return Wrap<TWho, TRequest, TReply>((who, request) => handle(who, request));
    }

    private static RouteHandler MakeAnswer<TWho, TRequest, TReply>(Feature feature, MethodInfo method)
        where TWho : class
        where TRequest : IMessage<TRequest>, new()
        where TReply : class, IMessage<TReply> =>
        Wrap(method.CreateDelegate<Func<TWho, TRequest, Answer<TReply>>>(feature));

    private static RouteHandler Wrap<TWho, TRequest, TReply>(Func<TWho, TRequest, Answer<TReply>> handle)
        where TWho : class
        where TRequest : IMessage<TRequest>, new()
        where TReply : class, IMessage<TReply> =>
        (connection, body, out reply) =>
        {
            reply = null;
            // This comes before parsing, so the body isn't read when there is no player.
            if (Who<TWho>(connection) is not { } who) return Refusal.NotLoggedIn;
            var answer = handle(who, Parse<TRequest>(body));
            reply = answer.Reply?.ToByteString();
            return answer.Refusal;
        };

    /// <summary>
    /// The cast succeeds if the method asked for a Connection. Otherwise the connection's player is
    /// used, which is null before login.
    /// </summary>
    private static TWho? Who<TWho>(Connection connection) where TWho : class => connection as TWho ?? connection.Player as TWho;

    private static T Parse<T>(ByteString body) where T : IMessage<T>, new()
    {
        var message = new T();
        // Malformed bytes throw InvalidProtocolBufferException, which passes through the handler
        // to its caller.
        message.MergeFrom(body);
        return message;
    }
}
