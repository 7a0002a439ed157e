/*
 * Opens each sample window in each of its states and puts it through what players do: look, hide,
 * show, press Enter and close. Pictures of the stage show whether the window appears and whether
 * its layout is settled, and the error list is checked after opening and at the end.
 * FindDuplicateListeners reads private listener fields through reflection to find handlers that
 * were added twice.
 */
using System.Reflection;

namespace Client.Tests;

public sealed class SampleTests
{
    /// <summary>
    /// The test doesn't press the cross of these windows, as one press need not close them. They
    /// are closed by code instead.
    /// </summary>
    private static readonly Type[] ConfirmBeforeClosing = [typeof(UICpConfirm), typeof(UITakeWishing)];

    public static IEnumerable<object[]> Samples => Sample.All.Select(sample => new object[] { sample.Type, sample.State });

    [Theory]
    [MemberData(nameof(Samples))]
    public void Sample_window_opens_and_closes_without_errors(Type type, string state)
    {
        using var stage = new Stage();
        var empty = stage.TakePicture();
        Sample.OpenSampleWindow(stage, type, state);
        Faults.AssertNoErrors(stage.Errors);
        var shown = stage.TakePicture();
        Assert.NotEqual(empty, shown);
        stage.World.Ui.RecalculateLayout();
        // Recalculating the layout must not change a single value of the picture. If it does, the
        // window was shown before its layout was finished.
        Assert.True(shown.AsSpan().SequenceEqual(stage.TakePicture()), "The window's layout is out of date.");

        DataManager.Instance.UpdateMoney(520, 33);
        // The amounts differ, 520 for gold and 33 for gifts, so swapped labels are noticed.
        // Windows without a coins area pass unchecked.
        foreach (var text in stage.World.FindAll<Text>().Where(text => text.Object.Parent?.Parent?.Name == "coins"))
            if (text.Object.Name is "gold" or "gift") Assert.Equal(text.Object.Name == "gold" ? "520" : "33", text.Value);

        // Hide the windows and show them again. Afterwards, they must not handle each click twice.
        var shownWindows = stage.World.FindAll<UIBase>();
        foreach (var window in shownWindows) window.Object.IsActive = false;
        // A window that adds its listeners when shown but doesn't remove them when hidden has them
        // twice from here on.
        foreach (var window in shownWindows) window.Object.IsActive = true;
        Assert.Empty(FindDuplicateListeners(stage.World));

        // The Enter key may close only simple notices, because players also open the chat with it.
        if (UIRoot.Front is { IsNotice: false } open && stage.World.Input.Focus is null)
        {
            stage.Hand.Press(Key.Enter);
            Assert.Same(open, UIRoot.Front);
        }

        // Every visible close button must work, unless another window's dark background covers it.
        while (ButtonSearch.Find(stage.World, "close") is { IsActiveInTree: true } cross
            && ButtonSearch.GetPressObstacle(cross)?.Contains("m_Mask") != true)
        {
            if (cross.GetAbove<UIBase>() is { } window && ConfirmBeforeClosing.Contains(window.GetType())) break;
            stage.Hand.Press(cross.Get<Button>()!);
            // Leaves one second for the window to close. Each pass must make its cross inactive,
            // or the test fails instead of looping forever.
            stage.Run(1);
            Assert.False(cross.IsActiveInTree, "The cross does not close the window.");
        }
        // Close the remaining windows, which may lie on top of each other.
        for (var more = 0; more < 3 && UIManager.Instance.GetTopPopWindow() is { } front; more++)
        {
            // At most three windows are closed this way, so a fourth one makes the check below
            // fail.
            front.Close();
            stage.Run(1);
        }
        Assert.Null(UIManager.Instance.GetTopPopWindow());
        Faults.AssertNoErrors(stage.Errors);
    }

    /// <summary>Returns the methods that are registered more than once for the same event.</summary>
    private static IEnumerable<string> FindDuplicateListeners(World world)
    {
        // Collects the listeners of signals that components offer as public properties, also on
        // inactive objects. The events of the dispatcher are added below.
        var signals =
            from component in world.FindAll<Component>(inactiveToo: true)
            from property in component.GetType().GetProperties()
            where property.PropertyType.IsAssignableTo(typeof(SignalBase))
            let signal = property.GetValue(component)
            where signal is not null
            select (Name: $"{component.Object.Name}.{property.Name}", Listeners: (Delegate?)GetPrivateField(signal, "listeners"));
        var events = (Dictionary<string, Delegate?>)GetPrivateField(EventDispatcher.Instance, "eventTable")!;
        // Two listeners are the same only if both target and method match, so two rows of a list
        // may share a method. If A is registered twice and B once, only A is returned, and once.
        return
            from heard in signals.Concat(events.Select(known => (Name: known.Key, Listeners: known.Value)))
            where heard.Listeners is not null
            from same in heard.Listeners.GetInvocationList().GroupBy(listener => (listener.Target, listener.Method))
            where same.Count() > 1
            select $"{heard.Name}: {same.Key.Method.Name}";
    }

    /// <summary>
    /// The names must match fields that the object's own class declares, because reflection doesn't
    /// return private fields of a base class. A renamed field makes the test fail with an exception
    /// instead of finding nothing.
    /// </summary>
    private static object? GetPrivateField(object owner, string fieldName) =>
        owner.GetType().GetField(fieldName, BindingFlags.Instance | BindingFlags.NonPublic)!.GetValue(owner);
}
