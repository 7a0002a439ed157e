namespace Server;

public sealed record ParkServerOptions
{
    /// <summary>Where accounts are kept between runs; none keeps them in memory.</summary>
    public string? DataFolder { get; init; }

    /// <summary>The packed content that clients download; none when another server gives it.</summary>
    public string? ContentFolder { get; init; }

    /// <summary>The port for players; 0 takes a free one.</summary>
    public int Port { get; init; } = 3250;

    /// <summary>The port for content; 0 takes a free one.</summary>
    public int ContentPort { get; init; } = 3251;

    /// <summary>Lets players from other machines in.</summary>
    public bool IsOpen { get; init; }

    public TimeProvider Time { get; init; } = TimeProvider.System;

    public int? Seed { get; init; }
}
