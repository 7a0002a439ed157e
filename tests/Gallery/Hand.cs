using System.Numerics;
using Engine;

namespace Gallery;

/// <summary>
/// The player's hand. It presses what can be seen, where it is seen, with the pointer: whatever lies over a button takes the
/// press. Who presses what no player could press is told why.
/// </summary>
/// <param name="run">Lets the world live for some seconds, one frame at least.</param>
public sealed class Hand(World world, Action<double> run)
{
    /// <summary>Long enough for a frame to notice.</summary>
    private const double PressTime = 0.05;

    private InputFrame Input => world.Input.Frame;

    /// <param name="what">A button's name in its template, or the words on it.</param>
    public void Press(string what)
    {
        SceneObject? thing;
        using (world.Enter()) thing = ButtonSearch.Find(world, what);
        Press(thing ?? throw new InvalidOperationException($"There is no \"{what}\" to press. These are there: {Seen()}."));
    }

    public void Press(SceneObject thing, double seconds = PressTime)
    {
        PointAt(thing);
        Input.LeftButton = true;
        run(seconds);
        Input.LeftButton = false;
        run(0);
    }

    /// <summary>Takes hold of something and lets it go elsewhere.</summary>
    /// <param name="way">In surface units, up positive.</param>
    public void Drag(SceneObject thing, Vector2 way, double seconds = 0.3)
    {
        const int Steps = 10;
        PointAt(thing);
        Input.LeftButton = true;
        run(0);
        for (var i = 0; i < Steps; i++)
        {
            Input.Pointer += way / Steps;
            run(seconds / Steps);
        }
        Input.LeftButton = false;
        run(0);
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

    private void PointAt(SceneObject thing)
    {
        using (world.Enter())
        {
            if (ButtonSearch.WhyNot(thing) is { } reason) throw new InvalidOperationException($"\"{thing.Name}\" can't be pressed: {reason}.");
            Input.Pointer = ButtonSearch.Middle(thing);
        }
        run(0);
    }

    private string Seen()
    {
        using var _ = world.Enter();
        return string.Join(", ", ButtonSearch.All(world).Where(thing => ButtonSearch.WhyNot(thing) is null).Select(thing => thing.Name).Distinct());
    }
}
