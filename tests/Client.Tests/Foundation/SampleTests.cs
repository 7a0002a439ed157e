namespace Client.Tests;

/// <summary>Every window of the gallery can be shown, with nothing missing in its template.</summary>
public sealed class SampleTests
{
    public static IEnumerable<object[]> Samples => Sample.All.Select(sample => new object[] { sample.Type, sample.State });

    [Theory]
    [MemberData(nameof(Samples))]
    public void Sample_shows_its_window(Type type, string state)
    {
        using var stage = new Stage();
        var empty = stage.Picture();
        Sample.Show(stage, type, state);
        Assert.Empty(stage.Errors);
        Assert.NotEqual(empty, stage.Picture());
    }
}
