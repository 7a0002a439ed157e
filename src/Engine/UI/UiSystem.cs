namespace Engine;

/// <summary>The windows of one world: their measure, their layout, and which of them the pointer meets.</summary>
public sealed class UiSystem(World world)
{
    public World World => world;

    internal void Layout() { }
}
