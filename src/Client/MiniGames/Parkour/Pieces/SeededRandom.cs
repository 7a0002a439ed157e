/*
 * Keeps a table of 55 numbers and makes each new one by subtracting two entries that lie 21 places
 * apart, then storing the result over the first. The constructor fills and mixes the table from
 * the seed alone, so results depend only on the seed and on how many numbers were drawn before.
 * Clients that must agree therefore have to draw in the same order.
 */
namespace Client;

/// <summary>A random number generator that returns the same numbers on all clients if they use the same seed.</summary>
public sealed class SeededRandom
{
    private const int Largest = int.MaxValue;
    private const int Start = 161803398;
    private const int Count = 55;

    private readonly int[] state = new int[Count + 1];
    private int next;
    private int other = 21;

    public SeededRandom(int seed)
    {
        // Math.Abs throws for int.MinValue, which has no positive counterpart, so Largest takes
        // its place.
        var last = Start - (seed == int.MinValue ? Largest : Math.Abs(seed));
        state[Count] = last;
        var value = 1;
        for (var i = 1; i < Count; i++)
        {
            var place = 21 * i % Count;
            state[place] = value;
            value = MakeNonNegative(last - value);
            last = state[place];
        }
        for (var round = 0; round < 4; round++)
            for (var i = 1; i <= Count; i++) state[i] = MakeNonNegative(unchecked(state[i] - state[1 + (i + 30) % Count]));
    }

    /// <summary>Returns a random number from 0 to just below 1.</summary>
    public double NextFraction() => NextInteger() * (1.0 / Largest);

    public int NextInRange(int min, int exclusiveMax) => min + (int)(NextFraction() * (exclusiveMax - min));

    public int NextInteger()
    {
        next = next % Count + 1;
        other = other % Count + 1;
        var value = unchecked(state[next] - state[other]);
        // Largest itself would make NextFraction return 1, so it is lowered by one.
        if (value == Largest) value--;
        return state[next] = MakeNonNegative(value);
    }

    private static int MakeNonNegative(int value) => value < 0 ? value + Largest : value;
}
