namespace Client.Tests;

internal static class Faults
{
    /// <summary>
    /// Fails the test if there are errors, and shows their whole text. <c>Assert.Empty</c> would cut each error to 50 characters.
    /// </summary>
    public static void AssertNoErrors(IEnumerable<string> errors) => Assert.True(!errors.Any(), string.Join('\n', errors));
}
