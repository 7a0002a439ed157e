namespace Server;

/// <summary>
/// Makes a method of a <see cref="Feature"/> handle the requests to a route. A <see cref="Player"/> parameter requires the sender to be
/// logged in. A <see cref="Scene"/> parameter requires them to be in a scene.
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
    /// Whether the feature itself limits how much it sends to others, so that the <see cref="TrafficQuota"/> doesn't count it.
    /// </summary>
    public bool LimitsTraffic { get; init; }

    /// <summary>Whether the route refuses requests while the disk is full, because the results couldn't be saved.</summary>
    public bool RequiresDisk { get; init; }
}
