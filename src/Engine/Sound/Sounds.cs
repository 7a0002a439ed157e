using System.Numerics;

namespace Engine;

/// <summary>Keeps track of the sounds that are playing in a world, even without a sound card.</summary>
public sealed class Sounds(World world)
{
    private readonly List<SoundSource> sources = [];

    /// <summary>The object from which the player hears the world, or null for the main camera.</summary>
    public Transform? Listener { get; set; }

    /// <summary>Raised when a sound starts to play.</summary>
    public event Action<SoundSource>? SoundStarted;

    public IReadOnlyList<SoundSource> PlayingSources => sources;

    /// <summary>The position from which the player hears the world.</summary>
    public Vector3 ListenerPosition =>
        Listener is { Object.IsAlive: true } listener ? listener.Position : world.Visuals.MainCamera?.Transform.Position ?? default;

    internal void Add(SoundSource source)
    {
        if (!sources.Contains(source)) sources.Add(source);
    }

    internal void OnSoundStarted(SoundSource source) => SoundStarted?.Invoke(source);

    internal void Remove(SoundSource source) => sources.Remove(source);

    internal void Run()
    {
        for (var i = sources.Count - 1; i >= 0; i--) sources[i].Advance(world.Time.UnscaledDelta);
    }
}
