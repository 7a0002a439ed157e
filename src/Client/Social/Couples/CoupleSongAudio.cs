namespace Client;

/// <summary>Pauses the park's music while the player is close enough to hear the song of a new couple.</summary>
public sealed class CoupleSongAudio : Component
{
    private const float Near = 0.5f;

    protected override void OnFrame() =>
        GameManager.Instance.RestMusic(this, Get<SoundSource>() is { IsPlaying: true, HeardVolume: > Near });
}
