using System.Numerics;

namespace Engine;

/// <summary>Plays one clip at a time where its object stands. In the world only distance counts, not direction.</summary>
public sealed class SoundSource : Component
{
    private bool isNew;

    public SoundClip? Clip { get; set; }

    public bool IsLooping { get; set; }

    public float Volume { get; set; } = 1;

    /// <summary>How far it can be heard; 0 everywhere alike.</summary>
    public float Range { get; set; }

    public bool PlaysOnEnable { get; set; }

    [NotASetting]
    public bool IsPlaying { get; private set; }

    /// <summary>Seconds of the clip that have played.</summary>
    [NotASetting]
    public float Time { get; private set; }

    /// <summary>Counts the times that it was started, so that the device notices a new start.</summary>
    public int Starts { get; private set; }

    /// <summary>The volume at the listener's ears.</summary>
    public float HeardVolume =>
        Range <= 0 ? Volume : Volume * MathF.Max(0, 1 - Vector3.Distance(World.Sounds.Ears, Transform.Position) / Range);

    public void Play()
    {
        if (Clip is null || !IsRunning) return;
        Time = 0;
        Starts++;
        isNew = true;
        Resume();
        World.Sounds.TellBegan(this);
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

    internal void Advance(float delta)
    {
        if (Clip is not { } clip)
        {
            Stop();
            return;
        }
        // What begins in a frame begins at its end, with the first sample.
        if (isNew) delta = 0;
        isNew = false;
        Time += delta;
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
