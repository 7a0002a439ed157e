namespace Client;

/// <summary>A switch that turns on one of several platforms. The choice is random, but the same on all clients.</summary>
public class ChunkSwitch_random : NetChunkObject
{
    public int RandomInt { get; private set; }

    /// <summary>Chooses a random number. The same seed gives the same number on all clients.</summary>
    /// <param name="max">The upper limit, which is never chosen.</param>
    public void UpdateRandomInt(int seed, int min, int max) => RandomInt = new SeededRandom(seed).NextInRange(min, max);
}
