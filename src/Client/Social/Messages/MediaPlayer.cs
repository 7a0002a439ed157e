namespace Client;

/// <summary>Plays voice messages. A new <see cref="MessagePlayer"/> is created each time a message is played.</summary>
public sealed class MediaPlayer : Singleton<MediaPlayer>, IOnClear, IStartsWithWorld
{
    private readonly List<MessagePlayer> players = [];

    /// <summary>The audio output's id for the latest voice message. Each message gets a new one.</summary>
    private long lastVoice;

    public void Init() { }

    /// <summary>
    /// Creates the component that plays the voice message with the given address. Returns null if the message isn't stored on the park
    /// server.
    /// </summary>
    public MessagePlayer? Create(string voiceMessageUri)
    {
        if (!MessageMedia.IsParkUrl(voiceMessageUri)) return null;
        var player = new SceneObject(nameof(MessagePlayer)) { SurvivesScenes = true }.Add<MessagePlayer>();
        player.Init(voiceMessageUri, --lastVoice);
        players.Add(player);
        return player;
    }

    /// <summary>Returns the component that is playing the voice message with the given address, or null if none is.</summary>
    public MessagePlayer? FindMessagePlayer(string voiceMessageUri) => players.Find(player => player.Uri == voiceMessageUri);

    public void ClearPlayer(MessagePlayer player)
    {
        players.Remove(player);
        if (player.IsAlive) player.Object.Destroy();
    }

    public void OnClear()
    {
        foreach (var player in players.ToArray()) ClearPlayer(player);
    }
}
