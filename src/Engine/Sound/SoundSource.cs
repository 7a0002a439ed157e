using System.Numerics;

namespace Engine;

/// <summary>Plays a sound at the position of its object. The sound gets quieter with distance from the listener.</summary>
public sealed class SoundSource : Component
{
    private bool isNew;

    public SoundClip? Clip { get; set; }

    public bool IsLooping { get; set; }

    public float Volume { get; set; } = 1;

    /// <summary>The distance beyond which the sound can't be heard, in units. If it is 0, the sound is equally loud everywhere.</summary>
    public float Range { get; set; }

    public bool PlaysOnEnable { get; set; }

    [NotASetting]
    public bool IsPlaying { get; private set; }

    /// <summary>How much of the sound has been played, in seconds.</summary>
    [NotASetting]
    public float Time { get; private set; }

    /// <summary>How many times the sound has been started. The mixer uses this number to notice a restart.</summary>
    public int StartCount { get; private set; }

    /// <summary>The volume that the listener hears, which depends on their distance from the sound.</summary>
    public float HeardVolume =>
        Range <= 0 ? Volume : Volume * MathF.Max(0, 1 - Vector3.Distance(World.Sounds.ListenerPosition, Transform.Position) / Range);

    public void Play()
    {
        if (Clip is null || !IsRunning) return;
        Time = 0;
        StartCount++;
        isNew = true;
        Resume();
        World.Sounds.OnSoundStarted(this);
    }

    public void Pause()
    {
        IsPlaying = false;
        World.Sounds.Remove(this);
    }

    public void Resume()
    {
        if (Clip is null || !IsRunning) return;
        IsPlaying = true;
        World.Sounds.Add(this);
    }

    public void Stop()
    {
        Time = 0;
        Pause();
    }

    internal void Advance(float deltaSeconds)
    {
        if (Clip is not { } clip)
        {
            Stop();
            return;
        }
        // Don't advance a sound in the frame in which it starts. Otherwise, its beginning would be cut off.
        if (isNew) deltaSeconds = 0;
        isNew = false;
        Time += deltaSeconds;
        if (Time < clip.Length) return;
        if (IsLooping) Time %= clip.Length;
        else Stop();
    }

    protected override void OnEnable()
    {
        if (PlaysOnEnable) Play();
    }

    protected override void OnDisable() => Stop();
}
