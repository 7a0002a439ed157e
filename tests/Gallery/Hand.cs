using System.Numerics;
using Engine;

namespace Gallery;

/// <summary>Simulates a player's mouse and keyboard.</summary>
/// <param name="run">Runs the game for a number of seconds, but for at least one frame.</param>
public sealed class Hand(World world, Action<double> run)
{
    /// <summary>The length of a press in seconds, which is longer than a normal frame.</summary>
    private const double PressTime = 0.05;

    /// <summary>How many frames to wait for a button before the test fails.</summary>
    private const int MaxWaitingFrames = 300;

    /// <summary>Seconds to wait before pressing the same place again, because the game ignores faster presses as accidental.</summary>
    private const double RepeatDelay = 0.45;

    private (Vector2 Place, double Time)? lastPress;

    private InputFrame Input => world.Input.Frame;

    /// <summary>Presses a button.</summary>
    /// <param name="button">The text on the button, or its name in the template.</param>
    /// <param name="inside">The window, row or panel that contains the button, if there are several with this name.</param>
    public void Press(string button, Component? inside = null, double seconds = PressTime)
    {
        PointAtButton(
            () =>
                ButtonSearch.Find(
                    world,
                    target =>
                        (target.Name == button || ButtonSearch.HasText(target, button))
                            && (inside is null || target.IsPartOf(inside.Object))),
            button);
        PressMouseButton();
        ReleaseMouseButtonAfter(seconds);
    }

    /// <summary>Presses the button that calls a method, as in <c>Press(window.OnClickBuy)</c>.</summary>
    /// <param name="onClick">The method to which the template binds the button.</param>
    public void Press(Action onClick)
    {
        PressAndHold(onClick);
        ReleaseMouseButtonAfter(PressTime);
    }

    /// <summary>Presses a button twice in quick succession. The second press hits whatever is in the same place by then.</summary>
    public void PressTwice(Action onClick)
    {
        Press(onClick);
        run(PressTime);
        Press(Input.PointerPosition);
    }

    public void Press(Component target, double seconds = PressTime)
    {
        PressAndHold(target);
        ReleaseMouseButtonAfter(seconds);
    }

    /// <summary>Presses a point of the screen, whatever is there.</summary>
    public void Press(Vector2 position, double seconds = PressTime)
    {
        MovePointer(position);
        PressMouseButton();
        ReleaseMouseButtonAfter(seconds);
    }

    public void Press(Key key, double seconds = PressTime)
    {
        Input.HeldKeys.Add(key);
        Input.KeyStrokes.Add(key);
        run(0);
        Input.KeyStrokes.Clear();
        run(seconds);
        Input.HeldKeys.Remove(key);
        run(0);
    }

    /// <summary>Keeps a button pressed until <see cref="ReleaseMouseButton"/> is called.</summary>
    public void PressAndHold(Action onClick)
    {
        PointAtButton(() => ButtonSearch.Find(world, target => target.Components.Any(component => IsBoundTo(component, onClick))),
            onClick.Method.Name);
        PressMouseButton();
    }

    public void PressAndHold(Component target)
    {
        PointAtButton(() => target.Object, target.Object.Name);
        PressMouseButton();
    }

    public void ReleaseMouseButton() => ReleaseMouseButtonAfter(0);

    public void Drag(Vector2 from, Vector2 to, double seconds = 0.3)
    {
        const int Steps = 10;
        MovePointer(from);
        PressMouseButton();
        for (var i = 1; i <= Steps; i++)
        {
            Input.PointerPosition = Vector2.Lerp(from, to, (float)i / Steps);
            run(seconds / Steps);
        }
        ReleaseMouseButtonAfter(0);
    }

    public void ReplaceText(InputField field, string text)
    {
        Press(field);
        Input.HeldKeys.Add(Key.Control);
        Press(Key.A);
        Input.HeldKeys.Remove(Key.Control);
        TypeText(text);
    }

    /// <summary>Types text into the field that has the focus.</summary>
    public void TypeText(string text)
    {
        Input.Text = text;
        run(0);
        Input.Text = "";
    }

    /// <summary>Returns whether a template has bound one of the component's signals to a method.</summary>
    private static bool IsBoundTo(Component component, Action method) => component.GetType().GetProperties()
        .Where(property => property.PropertyType.IsAssignableTo(typeof(SignalBase)))
        .Any(
            property =>
                ((SignalBase)property.GetValue(component)!).Bindings.Any(
                    binding => binding.Target == method.Target && binding.Method == method.Method.Name));

    private void PressMouseButton()
    {
        Input.IsLeftButtonDown = true;
        run(0);
    }

    private void ReleaseMouseButtonAfter(double seconds)
    {
        if (seconds > 0) run(seconds);
        Input.IsLeftButtonDown = false;
        run(0);
    }

    private void MovePointer(Vector2 position)
    {
        Input.PointerPosition = position;
        run(0);
    }

    private void PointAtButton(Func<SceneObject?> findButton, string description)
    {
        var before = new Vector2(-1);
        for (var waitedFrames = 0; ; waitedFrames++)
        {
            var (problem, position) = FindPressPoint(findButton());
            if (problem is null && (Vector2.Distance(position, before) < 0.5f || waitedFrames > MaxWaitingFrames))
            {
                while (lastPress is var (lastPosition, time) && Vector2.Distance(position, lastPosition) < 50
                    && world.Time.RealNow < time + RepeatDelay) run(0);
                // Move the pointer a little. Otherwise, the game would ignore a press on something that has just appeared under it.
                MovePointer(Vector2.Distance(position, Input.PointerPosition) < 6 ? position + new Vector2(12, 0) : position);
                lastPress = (position, world.Time.RealNow);
                return;
            }
            if (waitedFrames > MaxWaitingFrames)
                throw new InvalidOperationException($"\"{description}\" can't be pressed: {problem}. These can: {ListPressableButtons()}.");
            before = position;
            // Give other threads time to load files, because they can be slow on a busy machine.
            if (waitedFrames > MaxWaitingFrames / 2) Thread.Sleep(waitedFrames - MaxWaitingFrames / 2);
            run(0);
        }
    }

    private (string? Problem, Vector2 Place) FindPressPoint(SceneObject? button)
    {
        using var _ = world.Enter();
        if (button is not { IsAlive: true }) return ("it isn't there", default);
        return (ButtonSearch.GetPressObstacle(button), ButtonSearch.Middle(button));
    }

    private string ListPressableButtons()
    {
        using var _ = world.Enter();
        return string.Join(
            ", ", ButtonSearch.FindAll(world).Where(thing => ButtonSearch.GetPressObstacle(thing) is null).Select(thing => thing.Name)
                .Distinct());
    }
}
