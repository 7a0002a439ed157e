namespace Client;

/// <summary>The floor of one level in the bridge race.</summary>
public sealed class BridgeRacePlatform : AdvanceComponent
{
    /// <summary>Number of the level, from 1 at the start to 3 at the top.</summary>
    public int LevelID;
    public SceneObject MinPoint;
    public SceneObject MaxPoint;

    public Vector3 GetRandomPlatPosition()
    {
        var (min, max) = (MinPoint.Transform.Position, MaxPoint.Transform.Position);
        return new Vector3(Between(min.X, max.X), max.Y, Between(min.Z, max.Z));
    }

    private float Between(float from, float to) => from + (to - from) * World.Random.NextSingle();
}
