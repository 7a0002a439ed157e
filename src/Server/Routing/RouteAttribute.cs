namespace Server;

/// <summary>
/// Makes a method of a <see cref="Feature"/> handle the requests to a route. A <see cref="Player"/> parameter means that the sender must be
/// logged in, and a <see cref="Scene"/> parameter that they must be in a scene.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class RouteAttribute(string path) : Attribute
{
    public string Path => path;

    /// <summary>Maximum size of a request, in bytes.</summary>
    public int MaxBytes { get; init; } = 16 << 10;

    /// <summary>Maximum length of each text in a request, in characters.</summary>
    public int MaxTextLength { get; init; } = 500;

    /// <summary>
    /// Whether requests are refused when the disk is full. Other requests still work then, but their results aren't saved.
    /// </summary>
    public bool RequiresDisk { get; init; }
}
