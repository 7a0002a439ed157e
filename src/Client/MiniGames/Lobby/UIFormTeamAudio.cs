/*
 * Sets the lobby music and the mini-game's sound together: OnStart reads the mini-game's sound
 * setting, and later toggle changes also end in SetAudioMute.
 */
namespace Client;

/// <summary>Plays the lobby's music. Its mute button also turns off the sound of the mini-game.</summary>
public sealed class UIFormTeamAudio : Component
{
    public SoundSource? m_AudioSource;
    public Toggle? _muteToggle;

    public void AudioToggleValueChanged(bool isMuted) => SetAudioMute(isMuted);

    public void SetAudioMute(bool isMute)
    {
        if (m_AudioSource is { } source)
        {
            if (isMute) source.Stop();
            else if (!source.IsPlaying) source.Play();
        }
        SubGameManager.SetSubGameAudioState(!isMute);
    }

    protected override void OnStart()
    {
        var isMuted = !SubGameManager.IsSubGameAudioOn();
        if (_muteToggle is { } toggle)
        {
            toggle.IsOn = isMuted;
            // The handler is added after IsOn is set, so that assignment doesn't run it, and
            // SetAudioMute below applies the first state.
            toggle.Changed.Add(AudioToggleValueChanged);
        }
        SetAudioMute(isMuted);
    }
}
