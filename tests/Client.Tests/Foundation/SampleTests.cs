namespace Client.Tests;

/// <summary>Every window of the gallery can be shown and closed, with nothing missing in its template.</summary>
public sealed class SampleTests
{
    private static readonly Type[] AsksFirst = [typeof(UICpConfirm), typeof(UITakeWishing)];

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

        stage.Run(1);
        var front = UIManager.Instance.GetTopPopWindow();
        if (front?.GetSubWinows() is [.., var newest]) front = newest;
        // Whoever sees a cross may press it, and the window is gone, unless it has to ask the server first.
        if (front?.Object.Find("close") is { IsActive: true } cross && !AsksFirst.Contains(front.GetType()))
        {
            stage.Hand.Press(cross);
            stage.Run(1);
            Assert.False(front.IsAlive, "The cross does not close the window.");
        }
        // A way out without its end event would keep all later windows waiting.
        for (var more = 0; more < 3 && UIManager.Instance.GetTopPopWindow() is { } window; more++)
        {
            window.Close();
            stage.Run(1);
        }
        Assert.Null(UIManager.Instance.GetTopPopWindow());
        Assert.Empty(stage.Errors);
    }
}
