namespace Client;

/// <summary>A switch that draws which of its devices works. All clients draw the same.</summary>
public class ChunkSwitch_random : NetChunkObject
{
    public int RandomInt { get; private set; }

    /// <summary>Draws a number from <paramref name="min"/> on and below <paramref name="max"/>.</summary>
    public void UpdateRandomInt(int seed, int min, int max) => RandomInt = new SeededRandom(seed).Next(min, max);
}
