using Platform;

namespace Client;

/// <summary>What the program that runs a client decides for it.</summary>
public sealed record ClientSettings
{
    /// <summary>Where the player's own files are kept.</summary>
    public required string DataFolder { get; init; }

    /// <summary>Where the server's content is, ending in "/"; none for the server that the program names.</summary>
    public string? ContentServer { get; init; }

    /// <summary>Over once the server answers that the program opens beside the game.</summary>
    public Task ServerOpening { get; init; } = Task.CompletedTask;

    /// <summary>
    /// The list of the content that was built with the program, which lies beside it; none when the server's is downloaded. The game plays
    /// with its own alone, in whatever park: all that acts, from scenes and windows to clips and tables, is in there. A friend's park sends
    /// how things stand, words, voices and pictures, and its list of content only to tell whether it is of another build.
    /// </summary>
    public string? OwnVersionFile { get; init; }

    /// <summary>A server that makes portraits small on request; none when there is none.</summary>
    public string? PictureHost { get; init; }

    /// <summary>All content is at hand, and nothing is downloaded.</summary>
    public bool HasAllContent { get; init; }

    /// <summary>The program around the game.</summary>
    public required IHostApp HostApp { get; init; }

    /// <summary>How the game reaches its server.</summary>
    public required IConnector Lines { get; init; }

    public static ClientSettings Current =>
        (ClientSettings?)World.Current.Services.Get<ClientSettings>() ?? throw new InvalidOperationException("This world is no client's.");

    /// <summary>The player's microphone and loudspeaker; without them voice rooms are silent.</summary>
    public IVoiceDevice? Voice { get; init; }

    /// <summary>Understands what the player says; without it orders are written and clicked.</summary>
    public IRealtimeAsr? Speech { get; init; }

    /// <summary>What the player has chosen, from one run to the next.</summary>
    public static Preferences Preferences => (Preferences)World.Current.Services.Get<Preferences>()!;

    public void Install(World world)
    {
        world.Services.Set<ClientSettings>(this);
        world.Services.Set<Preferences>(new Preferences(Path.Combine(DataFolder, "preferences.json"), world.Log));
        SoundManager.HearClicks(world);
    }
}
