namespace Client;

/// <summary>The lobby's music, and the switch that silences it and that of the game.</summary>
public sealed class UIFormTeamAudio : Component
{
    public SoundSource? m_AudioSource;
    public Toggle? _muteToggle;

    public void AudioToggleValueChanged(bool isOn) => SetAudioMute(isOn);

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
            toggle.Changed.Add(AudioToggleValueChanged);
        }
        SetAudioMute(isMuted);
    }
}
