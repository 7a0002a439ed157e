using System.Numerics;

namespace Engine;

/// <summary>What sounds in one world. It runs its course with or without a device to hear it.</summary>
public sealed class Sounds(World world)
{
    private readonly List<SoundSource> sources = [];

    /// <summary>Whose ears the player has; the main camera when nobody's.</summary>
    public Transform? Listener { get; set; }

    /// <summary>Something begins to sound.</summary>
    public event Action<SoundSource>? Began;

    /// <summary>The sources that play, for the device.</summary>
    public IReadOnlyList<SoundSource> Playing => sources;

    /// <summary>Where the world is heard from.</summary>
    public Vector3 Ears =>
        Listener is { Object.IsAlive: true } listener ? listener.Position : world.Visuals.Main?.Transform.Position ?? default;

    internal void Add(SoundSource source)
    {
        if (!sources.Contains(source)) sources.Add(source);
    }

    internal void TellBegan(SoundSource source) => Began?.Invoke(source);

    internal void Remove(SoundSource source) => sources.Remove(source);

    internal void Run()
    {
        for (var i = sources.Count - 1; i >= 0; i--) sources[i].Advance(world.Time.UnscaledDelta);
    }
}
