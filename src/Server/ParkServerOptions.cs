namespace Server;

/// <summary>What whoever runs a park decides.</summary>
public sealed record ParkServerOptions
{
    public const int UsualPort = 3250;

    /// <summary>Where accounts are kept between runs; none keeps them in memory.</summary>
    public string? DataFolder { get; init; }

    /// <summary>The packed content that clients download; none when another server gives it.</summary>
    public string? ContentFolder { get; init; }

    /// <summary>The port for players; 0 takes a free one.</summary>
    public int Port { get; init; } = UsualPort;

    /// <summary>The port for content; 0 takes a free one.</summary>
    public int ContentPort { get; init; } = UsualPort + 1;

    /// <summary>Lets players from other machines in.</summary>
    public bool IsOpen { get; init; }

    /// <summary>How many share a scene before the next who come begin another of its kind.</summary>
    public int SceneSize { get; init; } = 50;

    /// <summary>How many people live in the park.</summary>
    public int Residents { get; init; } = 12;

    public TimeProvider Time { get; init; } = TimeProvider.System;

    public int? Seed { get; init; }
}
