using Platform;

namespace Client;

/// <summary>What the program that runs a client decides for it.</summary>
public sealed record ClientSettings
{
    /// <summary>Where the player's own files are kept.</summary>
    public required string DataFolder { get; init; }

    /// <summary>Where content is downloaded from, ending in "/"; none for the server that the program names.</summary>
    public string? ContentServer { get; init; }

    /// <summary>The program around the game.</summary>
    public required IHostApp Host { get; init; }

    /// <summary>How the game reaches its server.</summary>
    public required ILineMaker Lines { get; init; }

    public static ClientSettings Current => (ClientSettings?)World.Current.Services.Get<ClientSettings>() ?? throw new InvalidOperationException("This world is no client's.");

    public void Install(World world) => world.Services.Set<ClientSettings>(this);
}
