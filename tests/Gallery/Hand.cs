using System.Numerics;
using Engine;

namespace Gallery;

/// <summary>
/// Simulates a player's mouse and keyboard. It presses only what a player could press, and waits for buttons that are about to appear. If a
/// button can't be pressed, the error says why.
/// </summary>
/// <param name="run">Runs the game for some seconds, but for at least one frame.</param>
public sealed class Hand(World world, Action<double> run)
{
    /// <summary>Seconds that a press lasts, which is long enough for a frame to notice.</summary>
    private const double PressTime = 0.05;

    /// <summary>How many frames to wait for a button before the test fails.</summary>
    private const int Patience = 300;

    /// <summary>Seconds until the same place can be pressed again, because the game ignores quicker presses there as accidental.</summary>
    private const double ReadingTime = 0.45;

    private (Vector2 Place, double Time)? last;

    private InputFrame Input => world.Input.Frame;

    /// <summary>Presses a button.</summary>
    /// <param name="what">The text on the button, or its name in the template.</param>
    /// <param name="inside">The window, row or panel that contains the button, if there are several with this name.</param>
    public void Press(string what, Component? inside = null, double seconds = PressTime)
    {
        PointAt(
            () =>
                ButtonSearch.Find(
                    world,
                    thing =>
                        (thing.Name == what || ButtonSearch.HasWords(thing, what)) && (inside is null || thing.IsBelow(inside.Object))),
            what);
        Hold();
        LetGo(seconds);
    }

    /// <summary>Presses the button that calls a method, as in <c>Press(window.OnClickBuy)</c>.</summary>
    /// <param name="deed">The method to which the template binds the button.</param>
    public void Press(Action deed)
    {
        Hold(deed);
        LetGo(PressTime);
    }

    /// <summary>Presses a button twice in quick succession, even if something else has appeared there after the first press.</summary>
    public void PressTwice(Action deed)
    {
        Press(deed);
        run(PressTime);
        Press(Input.Pointer);
    }

    public void Press(Component thing, double seconds = PressTime)
    {
        Hold(thing);
        LetGo(seconds);
    }

    /// <summary>Presses a point of the screen, whatever is there.</summary>
    public void Press(Vector2 place, double seconds = PressTime)
    {
        MoveTo(place);
        Hold();
        LetGo(seconds);
    }

    public void Press(Key key, double seconds = PressTime)
    {
        Input.Keys.Add(key);
        Input.Strokes.Add(key);
        run(0);
        Input.Strokes.Clear();
        run(seconds);
        Input.Keys.Remove(key);
        run(0);
    }

    /// <summary>Keeps a button pressed until <see cref="Release"/> is called.</summary>
    public void Hold(Action deed)
    {
        PointAt(() => ButtonSearch.Find(world, thing => thing.Components.Any(component => Does(component, deed))), deed.Method.Name);
        Hold();
    }

    public void Hold(Component thing)
    {
        PointAt(() => thing.Object, thing.Object.Name);
        Hold();
    }

    public void Release() => LetGo(0);

    /// <summary>Drags the pointer from one point of the screen to another.</summary>
    public void Drag(Vector2 from, Vector2 to, double seconds = 0.3)
    {
        const int Steps = 10;
        MoveTo(from);
        Hold();
        for (var i = 1; i <= Steps; i++)
        {
            Input.Pointer = Vector2.Lerp(from, to, (float)i / Steps);
            run(seconds / Steps);
        }
        LetGo(0);
    }

    /// <summary>Replaces the text in an input field.</summary>
    public void Write(InputField field, string text)
    {
        Press(field);
        Input.Keys.Add(Key.Control);
        Press(Key.A);
        Input.Keys.Remove(Key.Control);
        Type(text);
    }

    /// <summary>Types text into the field that has the focus.</summary>
    public void Type(string text)
    {
        Input.Text = text;
        run(0);
        Input.Text = "";
    }

    /// <summary>Returns whether a template has bound one of the component's signals to a method.</summary>
    private static bool Does(Component component, Action deed) => component.GetType().GetProperties()
        .Where(property => property.PropertyType.IsAssignableTo(typeof(SignalBase)))
        .Any(
            property =>
                ((SignalBase)property.GetValue(component)!).Bindings.Any(
                    binding => binding.Target == deed.Target && binding.Method == deed.Method.Name));

    private void Hold()
    {
        Input.LeftButton = true;
        run(0);
    }

    private void LetGo(double seconds)
    {
        if (seconds > 0) run(seconds);
        Input.LeftButton = false;
        run(0);
    }

    private void MoveTo(Vector2 place)
    {
        Input.Pointer = place;
        run(0);
    }

    private void PointAt(Func<SceneObject?> find, string what)
    {
        var before = new Vector2(-1);
        for (var waited = 0; ; waited++)
        {
            var (problem, place) = Look(find());
            if (problem is null && (Vector2.Distance(place, before) < 0.5f || waited > Patience))
            {
                while (last is var (other, time) && Vector2.Distance(place, other) < 50 && world.Time.RealNow < time + ReadingTime) run(0);
                // Move the pointer a little. Otherwise, the game would ignore a press on something that has just appeared under it.
                MoveTo(Vector2.Distance(place, Input.Pointer) < 6 ? place + new Vector2(12, 0) : place);
                last = (place, world.Time.RealNow);
                return;
            }
            if (waited > Patience) throw new InvalidOperationException($"\"{what}\" can't be pressed: {problem}. These can: {Seen()}.");
            before = place;
            // Give other threads time to load files, because they can be slow on a busy machine.
            if (waited > Patience / 2) Thread.Sleep(waited - Patience / 2);
            run(0);
        }
    }

    private (string? Problem, Vector2 Place) Look(SceneObject? thing)
    {
        using var _ = world.Enter();
        if (thing is not { IsAlive: true }) return ("it isn't there", default);
        return (ButtonSearch.WhyNot(thing), ButtonSearch.Middle(thing));
    }

    private string Seen()
    {
        using var _ = world.Enter();
        return string.Join(
            ", ", ButtonSearch.All(world).Where(thing => ButtonSearch.WhyNot(thing) is null).Select(thing => thing.Name).Distinct());
    }
}
