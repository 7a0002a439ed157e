namespace Engine;

/// <summary>The colliders and bodies of one world.</summary>
public sealed class PhysicsSpace(World world) : IDisposable
{
    public World World => world;

    public void Dispose() { }

    internal void Step(float seconds) { }
}
