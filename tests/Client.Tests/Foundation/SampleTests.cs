using System.Reflection;

namespace Client.Tests;

/// <summary>Every window of the gallery can be shown and closed, with nothing missing in its template.</summary>
public sealed class SampleTests
{
    /// <summary>Their cross would end for both what two write together.</summary>
    private static readonly Type[] AsksFirst = [typeof(UICpConfirm), typeof(UITakeWishing)];

    public static IEnumerable<object[]> Samples => Sample.All.Select(sample => new object[] { sample.Type, sample.State });

    [Theory]
    [MemberData(nameof(Samples))]
    public void Sample_shows_its_window_and_closes_it(Type type, string state)
    {
        using var stage = new Stage();
        var empty = stage.Picture();
        Sample.Show(stage, type, state);
        Faults.AssertNone(stage.Errors);
        var shown = stage.Picture();
        Assert.NotEqual(empty, shown);
        // What looks different now was changed without its layout hearing of it.
        stage.World.Ui.LayoutAnew();
        Assert.True(shown.AsSpan().SequenceEqual(stage.Picture()), "The window's layout is out of date.");

        DataManager.Instance.UpdateMoney(520, 33);
        foreach (var text in stage.World.FindAll<Text>().Where(text => text.Object.Parent?.Parent?.Name == "coins"))
            if (text.Object.Name is "gold" or "gift") Assert.Equal(text.Object.Name == "gold" ? "520" : "33", text.Value);

        // Hidden by another window and shown again, it hears each click once.
        var shownWindows = stage.World.FindAll<UIBase>();
        foreach (var window in shownWindows) window.Object.IsActive = false;
        foreach (var window in shownWindows) window.Object.IsActive = true;
        Assert.Empty(HeardTwice(stage.World));

        // Enter is the key to chat: it ends nothing but what has been read.
        if (UIRoot.Front is { IsNotice: false } open && stage.World.Input.Focus is null)
        {
            stage.Hand.Press(Key.Enter);
            Assert.Same(open, UIRoot.Front);
        }

        // Whoever sees a cross may press it, and its window is gone. One behind the dark waits until the window before it has closed.
        while (ButtonSearch.Find(stage.World, "close") is { IsActiveInTree: true } cross
            && ButtonSearch.WhyNot(cross)?.Contains("m_Mask") != true)
        {
            if (cross.GetAbove<UIBase>() is { } window && AsksFirst.Contains(window.GetType())) break;
            stage.Hand.Press(cross.Get<Button>()!);
            stage.Run(1);
            Assert.False(cross.IsActiveInTree, "The cross does not close the window.");
        }
        // A way out without its end event would keep all later windows waiting.
        for (var more = 0; more < 3 && UIManager.Instance.GetTopPopWindow() is { } front; more++)
        {
            front.Close();
            stage.Run(1);
        }
        Assert.Null(UIManager.Instance.GetTopPopWindow());
        Faults.AssertNone(stage.Errors);
    }

    /// <summary>The methods that listen more than once to the same thing.</summary>
    private static IEnumerable<string> HeardTwice(World world)
    {
        var signals =
            from component in world.FindAll<Component>(inactiveToo: true)
            from property in component.GetType().GetProperties()
            where property.PropertyType.IsAssignableTo(typeof(SignalBase))
            let signal = property.GetValue(component)
            where signal is not null
            select (Name: $"{component.Object.Name}.{property.Name}", Listeners: (Delegate?)Hidden(signal, "listeners"));
        var events = (Dictionary<string, Delegate?>)Hidden(EventDispatcher.Instance, "eventTable")!;
        return
            from heard in signals.Concat(events.Select(known => (Name: known.Key, Listeners: known.Value)))
            where heard.Listeners is not null
            from same in heard.Listeners.GetInvocationList().GroupBy(listener => (listener.Target, listener.Method))
            where same.Count() > 1
            select $"{heard.Name}: {same.Key.Method.Name}";
    }

    private static object? Hidden(object owner, string field) =>
        owner.GetType().GetField(field, BindingFlags.Instance | BindingFlags.NonPublic)!.GetValue(owner);
}
