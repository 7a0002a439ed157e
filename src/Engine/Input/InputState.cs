namespace Engine;

/// <summary>What the player does with mouse and keys, settled for the whole frame.</summary>
public sealed class InputState(World world)
{
    public World World => world;

    /// <summary>What the window fills in before each frame.</summary>
    public InputFrame Frame { get; } = new();

    internal void Dispatch() { }
}
