namespace Server;

/// <summary>
/// Makes a method of a <see cref="Feature"/> handle the requests to a route. The method's last parameter is the request. The first one is a
/// <see cref="Connection"/> if everyone can use the route, or a <see cref="Player"/> if they must be logged in. A <see cref="Scene"/> after
/// the player means that they must also be in a scene. The method returns the reply, an <see cref="Answer{TReply}"/> if it can refuse, or
/// nothing.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class RouteAttribute(string path) : Attribute
{
    public string Path => path;

    /// <summary>Maximum size of a request, in bytes. Many requests are saved or sent on to other players.</summary>
    public int MaxBytes { get; init; } = 16 << 10;

    /// <summary>Maximum length of each text in a request, in characters.</summary>
    public int MaxTextLength { get; init; } = 500;

    /// <summary>
    /// Whether requests are refused when the disk is full, because the player relies on the result being saved. Other requests still work
    /// then, but nothing is saved.
    /// </summary>
    public bool RequiresDisk { get; init; }
}
