namespace Server;

/// <summary>
/// Makes a method of a <see cref="Feature"/> the handler of a route. It takes the <see cref="Player"/> who asks, or the
/// bare <see cref="Connection"/> for what comes before the login, and the request; it returns the reply, an
/// <see cref="Answer{TReply}"/> where it may refuse, or nothing for a notify.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class RouteAttribute(string path) : Attribute
{
    public string Path => path;
}
