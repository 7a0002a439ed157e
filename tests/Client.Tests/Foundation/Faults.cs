namespace Client.Tests;

internal static class Faults
{
    /// <summary>
    /// Fails the test if there are errors, and shows their full text. Assert.Empty would cut each error off after 50 characters.
    /// </summary>
    public static void AssertNoErrors(IEnumerable<string> errors) => Assert.True(!errors.Any(), string.Join('\n', errors));
}
