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
        return new Vector3(GetRandomBetween(min.X, max.X), max.Y, GetRandomBetween(min.Z, max.Z));
    }

    private float GetRandomBetween(float min, float max) => min + (max - min) * World.Random.NextSingle();
}
