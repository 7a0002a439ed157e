namespace Engine;

/// <summary>What sounds in one world, with or without a device to hear it.</summary>
public sealed class Sounds(World world)
{
    public World World => world;

    internal void Run() { }
}
