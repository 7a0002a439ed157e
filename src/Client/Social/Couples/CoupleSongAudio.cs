namespace Client;

/// <summary>Pauses the park's music while the player is close enough to hear the song of a new couple.</summary>
public sealed class CoupleSongAudio : Component
{
    private const float AudibleVolume = 0.5f;

    protected override void OnFrame() =>
        GameManager.Instance.SetMusicPaused(this, Get<SoundSource>() is { IsPlaying: true, HeardVolume: > AudibleVolume });
}
