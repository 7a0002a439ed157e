using System.Globalization;
using System.Numerics;

namespace Engine;

/// <summary>Plays the game from a script. Each line contains a time in seconds and a command, such as "1.5 click 640 360".</summary>
/// <remarks>Positions are in window pixels from the upper left, and durations in seconds. "move X Y" moves the mouse. "click X Y" and
/// "press X Y SECONDS" press the left mouse button. "drag X Y X Y SECONDS" drags the mouse from the first position to the second. "touch X
/// Y SECONDS" and "touch X Y X Y SECONDS" press and drag with a finger, and "second" does so with a second finger. "wheel -2" turns the
/// mouse wheel. "key Control+V" presses keys, and "hold W 1.2" holds them. "type TEXT" enters text. "choose TEXT" waits for the button with
/// this text or name, and clicks it. "picture a.png" saves a picture of the window. "film ride-" saves a picture every two seconds, as
/// ride-000.png, ride-002.png and so on, until a "film" without a name. "listen a.txt" logs each sound that starts. "quit" ends the script.
/// "gone" reports a failure if the game is still running at this time.</remarks>
public sealed class ScriptPlayer
{
    /// <summary>The duration of a short press, in seconds.</summary>
    private const float ShortPressTime = 0.08f;

    /// <summary>How long the script waits for a button before it fails, in seconds.</summary>
    private const float ButtonTimeout = 90;

    /// <summary>The shortest time between two button presses, in seconds. The game ignores faster ones.</summary>
    private const float ReadingTime = 0.5f;

    /// <summary>How far the mouse moves before a press, in window pixels, if it is already over the button.</summary>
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

    /// <summary>Reads a script.</summary>
    /// <exception cref="FormatException">Thrown if a line isn't a valid command. The message contains the line's number.</exception>
    public ScriptPlayer(IEnumerable<string> lines)
    {
        var number = 0;
        var read = new List<ScriptStep>();
        foreach (var line in lines)
        {
            number++;
            if (line.AsSpan().Trim() is not [not '#', ..]) continue;
            read.Add(ParseLine(line.Trim())
                ?? throw new FormatException($"Line {number} of the script can't be played: \"{line.Trim()}\"."));
        }
        // Don't use List.Sort, because it could change the order of lines with the same time.
        steps = [.. read.OrderBy(step => step.Time)];
    }

    /// <summary>Whether the script has ended, after its last line or a "quit".</summary>
    public bool IsDone { get; private set; }

    /// <summary>Why the script failed, or null if it didn't.</summary>
    public string? Problem { get; private set; }

    /// <summary>The files in which to save a picture of the window after this frame.</summary>
    public List<string> Pictures { get; } = [];

    /// <summary>The file that logs each sound as it starts, or null if there is none.</summary>
    public string? SoundLogPath { get; private set; }

    /// <summary>Sets the input for the next frame. The first call starts the script.</summary>
    public void SetNextInput(World world)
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
        // Wait for one frame between two presses of the same key or button. Otherwise, they would look like one long press.
        while (next < steps.Count && steps[next].Time <= now && !running.Exists(steps[next].UsesSameInput)
            && !released.Exists(steps[next].UsesSameInput))
        {
            var step = steps[next];
            // Text fields handle text before keys, so text that follows a key must wait for the next frame.
            if (step.Command == "type" && frame.KeyStrokes.Count > 0) break;
            if (step.Command == "choose")
            {
                if (running.Count > 0 || FindPressPoint(world, step.Text, world.Time.UnscaledNow) is not { } place) break;
                step = step with { From = place, To = place };
                now = world.Time.UnscaledNow - began;
            }
            next++;
            if (step.Length > 0) running.Add(step with { Time = now });
            Begin(step, frame);
            if (step.Command == "film") film = step.Text.Length > 0 ? (step.Text, world.Time.UnscaledNow, 0) : null;
        }
        foreach (var step in running) ApplyHeldInput(step, frame, now, world.Surface);
        AddFilmPictureIfDue(world.Time.UnscaledNow);
        frame.PointerPosition = world.Surface.FromWindow(mouse);
        IsDone |= next == steps.Count && running.Count == 0;
    }

    /// <summary>Returns where to press a button, or null if the script still has to wait for it.</summary>
    private Vector2? FindPressPoint(World world, string buttonText, float now)
    {
        if (waitsSince < 0) waitsSince = now;
        if (now < chosen + ReadingTime) return null;
        var button = ButtonSearch.Find(world, buttonText);
        var reason = button is null ? "there is none" : ButtonSearch.GetPressObstacle(button);
        if (button is not null && reason is null)
        {
            // Wait until the button stops moving, because its window may still be opening.
            var (place, before) = (world.Surface.ToWindow(ButtonSearch.Middle(button)), aim);
            aim = place;
            if (before is { } last && Vector2.Distance(place, last) < 0.1f)
            {
                began += now - waitsSince;
                (waitsSince, aim, chosen) = (-1, null, now);
                // Move the mouse a little if it is already over the button. Otherwise, the game may ignore the press.
                return Vector2.Distance(place, mouse) < Nudge ? place + new Vector2(Nudge, 0) : place;
            }
        }
        if (now - waitsSince > ButtonTimeout)
            (IsDone, Problem) =
                (true, $"\"{buttonText}\" could not be pressed within {ButtonTimeout} seconds: {reason ?? "it never came to rest"}.");
        return null;
    }

    private void AddFilmPictureIfDue(float now)
    {
        if (film is not { } all || now < all.Since + all.Next) return;
        Pictures.Add($"{all.Path}{all.Next:000}.png");
        film = all with { Next = all.Next + FilmTime };
    }

    private static void Clear(InputFrame frame)
    {
        frame.IsLeftButtonDown = frame.IsRightButtonDown = frame.IsMiddleButtonDown = false;
        frame.SecondFinger = null;
        frame.Wheel = 0;
        frame.HeldKeys.Clear();
        frame.KeyStrokes.Clear();
        frame.Text = "";
    }

    private void Begin(ScriptStep step, InputFrame frame)
    {
        switch (step.Command)
        {
            case "move": mouse = step.From; break;
            case "wheel": frame.Wheel = step.From.X; break;
            case "type": frame.Text += step.Text; break;
            case "picture": Pictures.Add(step.Text); break;
            case "listen": SoundLogPath = step.Text; break;
            case "quit": IsDone = true; break;
            case "gone": (IsDone, Problem) = (true, "The game has not ended."); break;
            case "key" or "hold": frame.KeyStrokes.AddRange(step.Keys); break;
        }
    }

    private void ApplyHeldInput(ScriptStep step, InputFrame frame, float now, Surface surface)
    {
        frame.HeldKeys.UnionWith(step.Keys);
        if (step.Keys.Length > 0) return;
        // Reach the end of the movement shortly before the release, as a human hand does.
        var place = Vector2.Lerp(step.From, step.To, Math.Clamp((now - step.Time) / (step.Length * 0.8f), 0, 1));
        if (step.IsSecondFinger)
        {
            frame.SecondFinger = surface.FromWindow(place);
            return;
        }
        frame.IsLeftButtonDown = true;
        frame.IsFinger = step.Command == "touch";
        mouse = place;
    }

    private static ScriptStep? ParseLine(string line)
    {
        var words = line.Split(' ', 3, StringSplitOptions.RemoveEmptyEntries);
        if (words.Length < 2 || !TryParseNumber(words[0], out var time) || time < 0) return null;
        var rest = words.Length > 2 ? words[2] : "";
        var step = new ScriptStep { Time = time, Command = words[1], Text = rest };
        var parts = rest.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (step.Command is "type" or "picture" or "listen") return rest.Length > 0 ? step : null;
        if (step.Command == "choose") return rest.Length > 0 ? step with { Length = ShortPressTime } : null;
        if (step.Command is "film" or "quit" or "gone") return step;
        if (step.Command is "key" or "hold")
        {
            var length = ShortPressTime;
            if (parts.Length != (step.Command == "hold" ? 2 : 1) || step.Command == "hold" && !TryParseNumber(parts[1], out length))
                return null;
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
            if (!TryParseNumber(parts[i], out numbers[i])) return null;
        return (step.Command, numbers) switch
        {
            ("wheel", [var turns]) => step with { From = new Vector2(turns) },
            ("move", [var x, var y]) => step with { From = new Vector2(x, y) },
            ("click", [var x, var y]) => step with { From = new Vector2(x, y), To = new Vector2(x, y), Length = ShortPressTime },
            ("press" or "touch" or "second", [var x, var y, var length]) =>
                step with { From = new Vector2(x, y), To = new Vector2(x, y), Length = length },
            ("touch" or "second" or "drag", [var x, var y, var toX, var toY, var length]) =>
                step with { From = new Vector2(x, y), To = new Vector2(toX, toY), Length = length },
            ("drag", [var x, var y, var toX, var toY]) => step with { From = new Vector2(x, y), To = new Vector2(toX, toY), Length = 0.4f },
            _ => null,
        };
    }

    private static bool TryParseNumber(string text, out float number) =>
        float.TryParse(text, NumberStyles.Float, null, out number) && float.IsFinite(number);

    /// <param name="Length">How long keys or buttons are held, in seconds. It is 0 if the command takes no time.</param>
    private sealed record ScriptStep(float Time = 0, string Command = "", string Text = "", float Length = 0)
    {
        public Vector2 From { get; init; }

        public Vector2 To { get; init; }

        public Key[] Keys { get; init; } = [];

        /// <summary>Whether the step uses the mouse button or the first finger.</summary>
        public bool IsPointer => Length > 0 && Keys.Length == 0 && !IsSecondFinger;

        public bool IsSecondFinger => Command == "second";

        /// <summary>Returns whether both steps press the same key, mouse button or finger.</summary>
        public bool UsesSameInput(ScriptStep other) =>
            Length > 0 && (IsPointer && other.IsPointer || IsSecondFinger && other.IsSecondFinger || Keys.Intersect(other.Keys).Any());
    }
}
