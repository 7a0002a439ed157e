namespace Server;

/// <summary>
/// Makes a method of a <see cref="Feature"/> the handler of a route. Its parameters say who may ask: a
/// <see cref="Player"/> and a <see cref="Scene"/> for those who stand in one, a player alone for all who have logged in,
/// the bare <see cref="Connection"/> for anybody. The request comes last. It returns the reply, an
/// <see cref="Answer{TReply}"/> where it may refuse, or nothing for a notify.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class RouteAttribute(string path) : Attribute
{
    public string Path => path;

    /// <summary>How many bytes a request may have. Much of what is asked goes on to others, or is kept.</summary>
    public int Longest { get; init; } = 16 << 10;

    /// <summary>How many letters each of its texts may have, blanks and all.</summary>
    public int LongestText { get; init; } = 500;

    /// <summary>
    /// Whoever asks counts on it that something is kept: on a full disk they are refused. All else goes on there, unkept.
    /// </summary>
    public bool RequiresDisk { get; init; }
}
