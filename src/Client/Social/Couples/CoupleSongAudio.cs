namespace Client;

/// <summary>Whoever stands near a new couple hears their song instead of the park's music.</summary>
public sealed class CoupleSongAudio : Component
{
    private const float Near = 0.5f;

    protected override void OnFrame() =>
        GameManager.Instance.RestMusic(this, Get<SoundSource>() is { IsPlaying: true, HeardVolume: > Near });
}
