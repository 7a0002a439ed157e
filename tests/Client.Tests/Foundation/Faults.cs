namespace Client.Tests;

internal static class Faults
{
    /// <summary>Fails with all that has gone wrong, in full: an empty collection that is asserted tells fifty letters of each.</summary>
    public static void AssertNone(IEnumerable<string> faults) => Assert.True(!faults.Any(), string.Join('\n', faults));
}
