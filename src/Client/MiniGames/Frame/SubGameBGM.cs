namespace Client;

/// <summary>Plays the music of a mini-game, unless the player has switched it off in the lobby.</summary>
public sealed class SubGameBGM : Component
{
    public SoundSource? _audioSource;

    protected override void OnStart()
    {
        if ((_audioSource ??= Get<SoundSource>()) is not { } source) return;
        if (!SubGameManager.IsSubGameAudioOn()) source.Stop();
        else if (!source.IsPlaying) source.Play();
    }
}
