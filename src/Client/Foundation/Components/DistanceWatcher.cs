using System.Numerics;

namespace Client;

/// <summary>Hides an object as soon as another object comes close to it or is destroyed.</summary>
public sealed class DistanceWatcher : Component
{
    private const float NearSquared = 2;

    public SceneObject? reference;

    protected override void OnFrame()
    {
        if (!reference.IsAlive() || Vector3.DistanceSquared(reference.Transform.Position, Transform.Position) < NearSquared)
            Object.IsActive = false;
    }
}
