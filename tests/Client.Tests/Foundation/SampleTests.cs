namespace Client.Tests;

/// <summary>Every window of the gallery can be shown and closed, with nothing missing in its template.</summary>
public sealed class SampleTests
{
    public static IEnumerable<object[]> Samples => Sample.All.Select(sample => new object[] { sample.Type, sample.State });

    [Theory]
    [MemberData(nameof(Samples))]
    public void Sample_shows_its_window_and_closes_it(Type type, string state)
    {
        using var stage = new Stage();
        var empty = stage.Picture();
        Sample.Show(stage, type, state);
        Assert.Empty(stage.Errors);
        var shown = stage.Picture();
        Assert.NotEqual(empty, shown);
        // What looks different now was changed without its layout hearing of it.
        stage.World.Ui.LayoutAnew();
        Assert.True(shown.AsSpan().SequenceEqual(stage.Picture()), "The window's layout is out of date.");

        // A way out without its end event would keep all later windows waiting.
        UIManager.Instance.GetTopPopWindow()?.Close();
        stage.Run(1);
        Assert.Null(UIManager.Instance.GetTopPopWindow());
        Assert.Empty(stage.Errors);
    }
}
