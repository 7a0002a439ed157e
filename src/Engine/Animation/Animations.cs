namespace Engine;

/// <summary>Runs the animators of one world.</summary>
public sealed class Animations(World world)
{
    public World World => world;

    internal void Run(float delta) { }
}
