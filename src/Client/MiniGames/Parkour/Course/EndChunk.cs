namespace Client;

/// <summary>The finish that both tracks lead to.</summary>
public sealed class EndChunk : LChunkBase
{
    public ChunkObject chunkSwitch;
    public Particles[] ps = [];

    private readonly List<long> hasEnterPlayers = [];
    private double? stopTime;

    /// <summary>Who has arrived, in this order.</summary>
    public IReadOnlyList<long> HasEnterPlayers => hasEnterPlayers;

    /// <summary>Celebrates for some seconds.</summary>
    public void SendParticle(float duration)
    {
        stopTime = World.Time.RealNow + duration;
        foreach (var effect in ps) effect.Play();
    }

    protected override void OnStart()
    {
        base.OnStart();
        chunkSwitch.playerTriggerEnterAction += OnPlayerEnter;
        StopParticles();
    }

    protected override void OnFrame()
    {
        if (World.Time.RealNow > stopTime) StopParticles();
    }

    private void StopParticles()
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
