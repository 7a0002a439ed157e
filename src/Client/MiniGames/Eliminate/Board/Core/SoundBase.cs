using System.Collections;

namespace Mellowfig.Scripts;

/// <summary>The board's own sounds.</summary>
public sealed class SoundBase : SingletonOnce<SoundBase>
{
    private const float LimitTime = 0.2f;

    public SoundClip? click;
    public SoundClip? wrongMatch;
    public SoundClip? noMatch;
    public SoundClip? appearStipedColorBomb;
    public SoundClip? strippedExplosion;
    public SoundClip? explosion2;
    public SoundClip? colorBombExpl;
    public SoundClip? block_destroy;
    public SoundClip? burst;
    public SoundClip? swap;
    public SoundClip[] drop = [];

    /// <summary>How loud the board is beside the game's other sounds.</summary>
    public float volume = 0.6f;

    private readonly List<SoundClip> clipsPlaying = [];

    public void PlayOneShot(SoundClip? audioClip)
    {
        if (audioClip is not null)
            SoundManager.Instance.PlayAudioClip(audioClip.ToString() ?? "", audioClip, loop: false, volume, -1, default);
    }

    /// <summary>Many pieces may ask at once: a clip begins once in 0.2 seconds.</summary>
    public void PlayLimitSound(SoundClip? clip)
    {
        if (clip is null || clipsPlaying.Contains(clip)) return;
        clipsPlaying.Add(clip);
        PlayOneShot(clip);
        StartRoutine(Release());
    }

    /// <summary>A piece lands.</summary>
    public void PlayDrop()
    {
        if (drop.Length > 0) PlayLimitSound(drop[World.Random.Next(drop.Length)]);
    }

    private IEnumerator Release()
    {
        yield return Wait.Seconds(LimitTime);
        clipsPlaying.RemoveAt(0);
    }
}
