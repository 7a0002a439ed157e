namespace Client;

/// <summary>The finish of a parkour course, to which both tracks lead.</summary>
public sealed class EndChunk : LChunkBase
{
    public ChunkObject chunkSwitch;
    public Particles[] ps = [];

    private readonly List<long> hasEnterPlayers = [];
    private double? stopTime;

    /// <summary>The uids of players who have reached the finish, in the order of their arrival.</summary>
    public IReadOnlyList<long> HasEnterPlayers => hasEnterPlayers;

    /// <summary>Shows the celebration effects for a few seconds.</summary>
    public void SendParticle(float seconds)
    {
        stopTime = World.Time.RealNow + seconds;
        foreach (var effect in ps) effect.Play();
    }

    protected override void OnStart()
    {
        base.OnStart();
        chunkSwitch.playerTriggerEnterAction += OnPlayerEnter;
        StopCelebration();
    }

    protected override void OnFrame()
    {
        if (World.Time.RealNow > stopTime) StopCelebration();
    }

    private void StopCelebration()
    {
        stopTime = null;
        foreach (var effect in ps) effect.Stop();
    }

    private void OnPlayerEnter(Player player, ChunkObject piece)
    {
        if (hasEnterPlayers.Contains(player.playerData.uid)) return;
        hasEnterPlayers.Add(player.playerData.uid);
        chunkController?.OnPlayerEnterEndChunk(player, this);
    }
}
