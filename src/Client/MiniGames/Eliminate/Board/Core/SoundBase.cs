/*
 * Plays clips at one shared volume, either directly or through a limiter that drops a clip while
 * it is listed in clipsPlaying. Each accepted clip starts its own Release routine, which takes it
 * off that list after LimitTime.
 */
using System.Collections;

namespace Mellowfig.Scripts;

/// <summary>Plays the sounds of the match-three board.</summary>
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

    /// <summary>Volume of the board's sounds, from 0 to 1.</summary>
    public float volume = 0.6f;

    private readonly List<SoundClip> clipsPlaying = [];

    public void PlayOneShot(SoundClip? audioClip)
    {
        if (audioClip is not null)
            SoundManager.Instance.PlayAudioClip(audioClip.ToString() ?? "", audioClip, loop: false, volume, -1, default);
    }

    /// <summary>Plays a sound, unless it was already started within the last 0.2 seconds.</summary>
    public void PlayLimitSound(SoundClip? clip)
    {
        if (clip is null || clipsPlaying.Contains(clip)) return;
        clipsPlaying.Add(clip);
        PlayOneShot(clip);
        StartRoutine(Release());
    }

    public void PlayLandingSound()
    {
        // An empty array has no valid index, so nothing is played then. The drawn clip still
        // passes the limiter, so a landing can be silent.
        if (drop.Length > 0) PlayLimitSound(drop[World.Random.Next(drop.Length)]);
    }

    private IEnumerator Release()
    {
        yield return Wait.Seconds(LimitTime);
        // The wait is the same for each clip, so the oldest entry is the one due.
        clipsPlaying.RemoveAt(0);
    }
}
