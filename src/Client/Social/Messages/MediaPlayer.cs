namespace Client;

/// <summary>Plays voice messages, each by a player of its own.</summary>
public sealed class MediaPlayer : Singleton<MediaPlayer>, IOnClear, IStartsWithWorld
{
    private readonly List<MessagePlayer> players = [];

    /// <summary>The loudspeaker's number for the last one. None is used twice, or two would be cut into each other.</summary>
    private long lastVoice;

    public void Init() { }

    /// <summary>A player for what lies under an address; none when nothing can be played from there.</summary>
    public MessagePlayer? Create(string uri)
    {
        if (!MessageMedia.IsInPark(uri)) return null;
        var player = new SceneObject(nameof(MessagePlayer)) { SurvivesScenes = true }.Add<MessagePlayer>();
        player.Init(uri, --lastVoice);
        players.Add(player);
        return player;
    }

    /// <summary>The player that is at an address just now.</summary>
    public MessagePlayer? Find(string uri) => players.Find(player => player.Uri == uri);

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
