using System.Numerics;
using Engine;

namespace Gallery;

/// <summary>
/// The player's hand. It presses what can be seen, where it is seen, with the pointer: whatever lies over a button takes the
/// press. Who presses what no player could press is told why.
/// <code>
/// anna.Press("准备");                       // the words on a button, or its name in the template
/// anna.Press("buy", inside: window);        // when several have that name
/// anna.Press(window.OnClickBuy);            // the button whose template binds it to this method
/// anna.Press(row.toggle);                   // a thing that the test has at hand
/// anna.Hand.Press("microphone", seconds: 2);
/// anna.Hand.Hold(view.OnClickSpeak); … anna.Hand.Release();
/// anna.Hand.Drag(from, to);
/// anna.Hand.Press(Key.Escape);
/// anna.Hand.Write(window.name, "小明");
/// </code>
/// A button that is only about to come, or still moves with its window, is waited for.
/// </summary>
/// <param name="run">Lets the world live for some seconds, one frame at least.</param>
public sealed class Hand(World world, Action<double> run)
{
    /// <summary>Long enough for a frame to notice.</summary>
    private const double PressTime = 0.05;

    /// <summary>So many frames a player waits for a button.</summary>
    private const int Patience = 300;

    /// <summary>So many seconds pass before a player presses the same place again, and means it.</summary>
    private const double ReadingTime = 0.45;

    private (Vector2 Place, double Time)? last;

    private InputFrame Input => world.Input.Frame;

    /// <param name="what">A button's name in its template, or the words on it.</param>
    /// <param name="inside">Look only in this window, row or panel.</param>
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

    /// <param name="deed">The method to which the button's template binds it.</param>
    public void Press(Action deed)
    {
        Hold(deed);
        LetGo(PressTime);
    }

    /// <summary>Clicks where a button is, and again in the same moment, whatever is there by then.</summary>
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

    /// <summary>Presses a place of the surface, whatever is there.</summary>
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

    /// <summary>Presses a button until <see cref="Release"/>.</summary>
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

    /// <summary>Takes hold of a place and lets it go elsewhere.</summary>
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

    /// <summary>Writes into an input field in place of what stands there.</summary>
    public void Write(InputField field, string text)
    {
        Press(field);
        Input.Keys.Add(Key.Control);
        Press(Key.A);
        Input.Keys.Remove(Key.Control);
        Type(text);
    }

    /// <summary>Goes on writing wherever the keys go.</summary>
    public void Type(string text)
    {
        Input.Text = text;
        run(0);
        Input.Text = "";
    }

    /// <summary>Whether a template has bound one of a component's signals to a method.</summary>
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
                // Whoever means what has just come under their finger moves it a little.
                MoveTo(Vector2.Distance(place, Input.Pointer) < 6 ? place + new Vector2(12, 0) : place);
                last = (place, world.Time.RealNow);
                return;
            }
            if (waited > Patience) throw new InvalidOperationException($"\"{what}\" can't be pressed: {problem}. These can: {Seen()}.");
            before = place;
            // Files are read on other threads, which a busy machine may keep waiting.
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
