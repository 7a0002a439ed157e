using Platform;

namespace Client;

/// <summary>The settings that are passed to the game client when it starts.</summary>
public sealed record ClientSettings
{
    /// <summary>The folder for the player's files, such as preferences and downloaded content.</summary>
    public required string DataFolder { get; init; }

    /// <summary>
    /// The address of the server that content is downloaded from, ending in "/". If it is null, the built-in address is used.
    /// </summary>
    public string? ContentServer { get; init; }

    /// <summary>Completes when the player's own park server is ready.</summary>
    public Task ServerReady { get; init; } = Task.CompletedTask;

    /// <summary>The file that lists the content packed with the program, or null if content is downloaded.</summary>
    public string? PackedVersionFile { get; init; }

    /// <summary>A server that can return smaller portraits on request, or null if there is none.</summary>
    public string? PictureHost { get; init; }

    /// <summary>Whether all content is already available, so that nothing has to be downloaded.</summary>
    public bool HasAllContent { get; init; }

    /// <summary>The program in which the game runs.</summary>
    public required IHostApp HostApp { get; init; }

    /// <summary>Opens the connections to the game's server.</summary>
    public required IConnector Lines { get; init; }

    public static ClientSettings Current =>
        (ClientSettings?)World.Current.Services.Get<ClientSettings>() ?? throw new InvalidOperationException("This world is no client's.");

    /// <summary>The player's microphone and speakers. If they are null, voice rooms are silent.</summary>
    public IVoiceDevice? Voice { get; init; }

    /// <summary>Recognises spoken commands. If it is null, players type or click their commands.</summary>
    public IRealtimeAsr? Speech { get; init; }

    /// <summary>The player's preferences, which are saved between runs.</summary>
    public static Preferences Preferences => (Preferences)World.Current.Services.Get<Preferences>()!;

    public void ApplyTo(World world)
    {
        world.Services.Set<ClientSettings>(this);
        world.Services.Set<Preferences>(new Preferences(Path.Combine(DataFolder, "preferences.json"), world.Log));
        SoundManager.EnableClickSound(world);
    }
}
