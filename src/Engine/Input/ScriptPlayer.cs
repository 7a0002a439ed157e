using System.Globalization;
using System.Numerics;

namespace Engine;

/// <summary>
/// Plays by a script in place of the player's hands. Each line is a time in seconds, what to do, and with what; places
/// are window pixels from the upper left:
/// <code>
/// 0.5 move 640 360
/// 1.0 click 640 360
/// 1.5 press 640 360 0.8
/// 2.5 drag 200 500 200 300 0.5
/// 2.5 touch 200 500 260 440 1.5
/// 3.0 wheel -2
/// 3.5 key Control+V
/// 4.0 hold W 1.2
/// 5.0 type 你好
/// 5.2 choose 离开
/// 5.5 picture a.png
/// 0.0 film ride-
/// 0.0 listen a.txt
/// 6.0 quit
/// </code>
/// "choose" clicks the button with these words, or of this name, as soon as it can be pressed; all that comes later waits for it.
/// "touch" is a finger that presses for so long, and slides there if there are two places; "second" is another one beside it.
/// "film" takes a picture every two seconds from then on, also while the rest waits: ride-000.png, ride-002.png, and so on. Without
/// a name it ends.
/// "gone" in place of "quit" says that the game should have ended by then.
/// </summary>
public sealed class ScriptPlayer
{
    /// <summary>How long a short press lasts. However slow the frames, each press is seen in one at least.</summary>
    private const float Tap = 0.08f;

    /// <summary>How long a button may keep the script waiting. A busy machine takes long to begin.</summary>
    private const float LongestWait = 90;

    /// <summary>Nobody presses a button as soon as they have pressed another, and means it.</summary>
    private const float ReadingTime = 0.5f;

    /// <summary>In window pixels.</summary>
    private const float Nudge = 8;

    private const int FilmTime = 2;

    private readonly List<ScriptStep> steps;
    private readonly List<ScriptStep> running = [];
    private readonly List<ScriptStep> released = [];
    private int next;
    private float began = -1;
    private float waitsSince = -1;
    private float chosen = -ReadingTime;
    private (string Path, float Since, int Next)? film;
    private Vector2? aim;
    private Vector2 mouse;

    /// <exception cref="FormatException">A line that can't be played, with its number.</exception>
    public ScriptPlayer(IEnumerable<string> lines)
    {
        var number = 0;
        var read = new List<ScriptStep>();
        foreach (var line in lines)
        {
            number++;
            if (line.AsSpan().Trim() is not [not '#', ..]) continue;
            read.Add(Read(line.Trim()) ?? throw new FormatException($"Line {number} of the script can't be played: \"{line.Trim()}\"."));
        }
        // Lines of one time keep their order.
        steps = [.. read.OrderBy(step => step.Time)];
    }

    /// <summary>All has been played, or the script said "quit".</summary>
    public bool IsDone { get; private set; }

    /// <summary>Why the script could not be played to its end, if so.</summary>
    public string? Problem { get; private set; }

    /// <summary>The files that are to get a picture of the window after this frame.</summary>
    public List<string> Pictures { get; } = [];

    /// <summary>The file that gets a line for all that begins to sound from now on, or none.</summary>
    public string? Ears { get; private set; }

    /// <summary>Fills in what the script does in the coming frame. Its time begins with the first call.</summary>
    public void Fill(World world)
    {
        var now = world.Time.UnscaledNow;
        if (began < 0) began = now;
        now -= began;
        var frame = world.Input.Frame;
        Clear(frame);
        Pictures.Clear();

        released.Clear();
        for (var i = running.Count - 1; i >= 0; i--)
        {
            var step = running[i];
            if (now < step.Time + step.Length || step.IsPointer && mouse != step.To) continue;
            released.Add(step);
            running.RemoveAt(i);
        }
        // Pressing the same again waits for a frame without it, or it would look like one long press.
        while (next < steps.Count && steps[next].Time <= now && !running.Exists(steps[next].IsSame) && !released.Exists(steps[next].IsSame))
        {
            var step = steps[next];
            // In one frame text comes before keys: what is written after a key waits for the next one.
            if (step.Deed == "type" && frame.Strokes.Count > 0) break;
            if (step.Deed == "choose")
            {
                if (running.Count > 0 || Choose(world, step.Text, world.Time.UnscaledNow) is not { } place) break;
                step = step with { From = place, To = place };
                now = world.Time.UnscaledNow - began;
            }
            next++;
            if (step.Length > 0) running.Add(step with { Time = now });
            Begin(step, frame);
            if (step.Deed == "film") film = step.Text.Length > 0 ? (step.Text, world.Time.UnscaledNow, 0) : null;
        }
        foreach (var step in running) Hold(step, frame, now, world.Surface);
        Film(world.Time.UnscaledNow);
        frame.Pointer = world.Surface.FromWindow(mouse);
        IsDone |= next == steps.Count && running.Count == 0;
    }

    /// <summary>Where to press a button, once it can be pressed. The script's time stands still until then.</summary>
    private Vector2? Choose(World world, string what, float now)
    {
        if (waitsSince < 0) waitsSince = now;
        if (now < chosen + ReadingTime) return null;
        var button = ButtonSearch.Find(world, what);
        var reason = button is null ? "there is none" : ButtonSearch.WhyNot(button);
        if (button is not null && reason is null)
        {
            // A window that still opens carries its buttons along.
            var (place, before) = (world.Surface.ToWindow(ButtonSearch.Middle(button)), aim);
            aim = place;
            if (before is { } last && Vector2.Distance(place, last) < 0.1f)
            {
                began += now - waitsSince;
                (waitsSince, aim, chosen) = (-1, null, now);
                // Whoever means what has just come under their finger moves it a little.
                return Vector2.Distance(place, mouse) < Nudge ? place + new Vector2(Nudge, 0) : place;
            }
        }
        if (now - waitsSince > LongestWait)
            (IsDone, Problem) =
                (true, $"\"{what}\" could not be pressed within {LongestWait} seconds: {reason ?? "it never came to rest"}.");
        return null;
    }

    private void Film(float now)
    {
        if (film is not { } all || now < all.Since + all.Next) return;
        Pictures.Add($"{all.Path}{all.Next:000}.png");
        film = all with { Next = all.Next + FilmTime };
    }

    private static void Clear(InputFrame frame)
    {
        frame.LeftButton = frame.RightButton = frame.MiddleButton = false;
        frame.SecondFinger = null;
        frame.Wheel = 0;
        frame.Keys.Clear();
        frame.Strokes.Clear();
        frame.Text = "";
    }

    private void Begin(ScriptStep step, InputFrame frame)
    {
        switch (step.Deed)
        {
            case "move": mouse = step.From; break;
            case "wheel": frame.Wheel = step.From.X; break;
            case "type": frame.Text += step.Text; break;
            case "picture": Pictures.Add(step.Text); break;
            case "listen": Ears = step.Text; break;
            case "quit": IsDone = true; break;
            case "gone": (IsDone, Problem) = (true, "The game has not ended."); break;
            case "key" or "hold": frame.Strokes.AddRange(step.Keys); break;
        }
    }

    private void Hold(ScriptStep step, InputFrame frame, float now, Surface surface)
    {
        frame.Keys.UnionWith(step.Keys);
        if (step.Keys.Length > 0) return;
        // The way ends a little before the release, as a hand's does.
        var place = Vector2.Lerp(step.From, step.To, Math.Clamp((now - step.Time) / (step.Length * 0.8f), 0, 1));
        if (step.IsSecond)
        {
            frame.SecondFinger = surface.FromWindow(place);
            return;
        }
        frame.LeftButton = true;
        frame.IsFinger = step.Deed == "touch";
        mouse = place;
    }

    private static ScriptStep? Read(string line)
    {
        var words = line.Split(' ', 3, StringSplitOptions.RemoveEmptyEntries);
        if (words.Length < 2 || !TryNumber(words[0], out var time) || time < 0) return null;
        var rest = words.Length > 2 ? words[2] : "";
        var step = new ScriptStep { Time = time, Deed = words[1], Text = rest };
        var parts = rest.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (step.Deed is "type" or "picture" or "listen") return rest.Length > 0 ? step : null;
        if (step.Deed == "choose") return rest.Length > 0 ? step with { Length = Tap } : null;
        if (step.Deed is "film" or "quit" or "gone") return step;
        if (step.Deed is "key" or "hold")
        {
            var length = Tap;
            if (parts.Length != (step.Deed == "hold" ? 2 : 1) || step.Deed == "hold" && !TryNumber(parts[1], out length)) return null;
            var keys = new List<Key>();
            foreach (var name in parts[0].Split('+'))
            {
                if (!Enum.TryParse<Key>(name.Length == 1 && char.IsAsciiDigit(name[0]) ? "Digit" + name : name, true, out var key))
                    return null;
                keys.Add(key);
            }
            return step with { Keys = [.. keys], Length = length };
        }
        var numbers = new float[parts.Length];
        for (var i = 0; i < parts.Length; i++)
            if (!TryNumber(parts[i], out numbers[i])) return null;
        return (step.Deed, numbers) switch
        {
            ("wheel", [var turns]) => step with { From = new Vector2(turns) },
            ("move", [var x, var y]) => step with { From = new Vector2(x, y) },
            ("click", [var x, var y]) => step with { From = new Vector2(x, y), To = new Vector2(x, y), Length = Tap },
            ("press" or "touch" or "second", [var x, var y, var length]) =>
                step with { From = new Vector2(x, y), To = new Vector2(x, y), Length = length },
            ("touch" or "second" or "drag", [var x, var y, var toX, var toY, var length]) =>
                step with { From = new Vector2(x, y), To = new Vector2(toX, toY), Length = length },
            ("drag", [var x, var y, var toX, var toY]) => step with { From = new Vector2(x, y), To = new Vector2(toX, toY), Length = 0.4f },
            _ => null,
        };
    }

    private static bool TryNumber(string text, out float number) =>
        float.TryParse(text, NumberStyles.Float, null, out number) && float.IsFinite(number);

    /// <param name="Length">How long it is held, in seconds; 0 for what happens at once.</param>
    private sealed record ScriptStep(float Time = 0, string Deed = "", string Text = "", float Length = 0)
    {
        public Vector2 From { get; init; }

        public Vector2 To { get; init; }

        public Key[] Keys { get; init; } = [];

        /// <summary>The mouse, or the finger in its place.</summary>
        public bool IsPointer => Length > 0 && Keys.Length == 0 && !IsSecond;

        public bool IsSecond => Deed == "second";

        /// <summary>Holds down what another step holds as well.</summary>
        public bool IsSame(ScriptStep other) =>
            Length > 0 && (IsPointer && other.IsPointer || IsSecond && other.IsSecond || Keys.Intersect(other.Keys).Any());
    }
}
