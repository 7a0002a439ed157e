namespace Server;

/// <summary>The settings of a park server.</summary>
public sealed record ParkServerOptions
{
    public const int DefaultPort = 3250;

    /// <summary>The folder in which accounts are saved, or null to keep them only in memory.</summary>
    public string? DataFolder { get; init; }

    /// <summary>The folder with the packed game content for clients to download, or null if they get it from another server.</summary>
    public string? ContentFolder { get; init; }

    /// <summary>The port for players, or 0 for any free port.</summary>
    public int Port { get; init; } = DefaultPort;

    /// <summary>The port for downloads, or 0 for any free port.</summary>
    public int ContentPort { get; init; } = DefaultPort + 1;

    /// <summary>Whether players from other computers can join.</summary>
    public bool IsOpen { get; init; }

    /// <summary>
    /// Completes when the owner has been identified. Nobody can log in before, because the park doesn't know yet whom the owner has banned.
    /// </summary>
    public Task OwnerIdentified { get; init; } = Task.CompletedTask;

    /// <summary>When a public scene has this many players, newcomers get another scene of the same type.</summary>
    public int SceneSize { get; init; } = 50;

    /// <summary>Maximum number of clients. A tenth of them can have the same network address.</summary>
    public int MaxClients { get; init; } = 1000;

    /// <summary>Number of strangers from one network address who can enter without the owner's permission.</summary>
    public int StrangersPerAddress { get; init; } = 10;

    /// <summary>Number of residents who walk around freely in the park.</summary>
    public int Residents { get; init; } = 12;

    public TimeProvider Time { get; init; } = TimeProvider.System;

    public int? RandomSeed { get; init; }
}
