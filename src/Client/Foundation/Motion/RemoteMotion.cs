namespace Client;

/// <summary>
/// Where to show somebody whom another client moves. News of them come ten times a second, now early, now late: between two of them
/// they go on as they last went, and each corrects their way a little, so that nobody stumbles.
/// </summary>
public sealed class RemoteMotion
{
    /// <summary>
    /// Lines stutter for up to 0.6 s. Nobody goes on for longer without a word: they have lost their line, or do something else, and
    /// would soon be far away.
    /// </summary>
    private const float LongestGuess = 0.7f;

    /// <summary>News of somebody on their way are early or late by no more than this, and count only for so much.</summary>
    private const float Jitter = 0.25f;
    private const float NewsWeight = 0.25f;

    /// <summary>The cosine of a turn that is none.</summary>
    private const float SameWay = 0.9f;

    /// <summary>Whoever has turned by no more than this many degrees between two pieces of news has come the way they still go.</summary>
    private const float Straight = 5;

    /// <summary>In units a second; whoever is faster says so.</summary>
    private const float WalkPace = 4;

    /// <summary>The share of the way left that is made up for in a second.</summary>
    private const float Haste = 10;

    /// <summary>A turn takes a little longer than the next news: who goes round a bend doesn't turn by fits and starts.</summary>
    private const float TurnTime = 0.15f;

    /// <summary>A shorter way says nothing of how steep it is.</summary>
    private const float Shortest = 0.05f;

    /// <summary>Whoever stands or walks presses down on the ground so fast; who jumps or falls has another speed.</summary>
    private const float OnGround = -4;

    /// <summary>No scene is so large, and nothing in it so fast: whoever follows there would look for walls without end.</summary>
    private const float Farthest = 10_000;

    private Vector3 guess;
    private Vector3 velocity;
    private Quaternion rotation = Quaternion.Identity;
    private float silence;
    private float turnLeft;

    /// <summary>As fast as they last went.</summary>
    private float pace = WalkPace;
    private bool isPut;

    /// <summary>Where they were last known to be.</summary>
    public Vector3 Told { get; private set; }

    /// <summary>They go on, as far as is known.</summary>
    public bool IsMoving => velocity != default && silence < LongestGuess;

    /// <summary>They stand or walk where they are, whatever is below them here.</summary>
    public bool IsOnFeet { get; private set; } = true;

    /// <summary>They don't look yet where they are known to.</summary>
    public bool IsTurning => turnLeft > 0;

    /// <summary>The last step leads to where they were put, whatever lies between.</summary>
    public bool IsLeap { get; private set; }

    /// <summary>They were put somewhere: nothing that was heard before counts.</summary>
    public void Begin(Vector3 place)
    {
        Told = guess = place;
        velocity = default;
        isPut = false;
        turnLeft = 0;
    }

    /// <param name="age">How many seconds ago that was, when it is known.</param>
    public void Hear(Vector3 place, Quaternion turned, Vector3 going, float age = 0)
    {
        if (!(place.Length() < Farthest && going.Length() < Farthest)) return;
        isPut |= IsFar(place, going.Length());
        if (going != default) pace = MathF.Max(going.Length(), WalkPace);
        Told = place;
        place += going * age;
        // Whoever has turned was guessed to be where they never went.
        var goesOn = Vector3.Dot(velocity, going) > SameWay * velocity.Length() * going.Length();
        var isOnTheWay = IsMoving && goesOn && Vector3.Distance(place, guess) < pace * Jitter;
        guess = isOnTheWay ? Vector3.Lerp(guess, place, NewsWeight) : place;
        (rotation, velocity, silence, turnLeft) = (turned, going, 0, TurnTime);
    }

    /// <summary>Of somebody who goes the way they look.</summary>
    /// <param name="rise">How fast they jump or fall besides.</param>
    public void Hear(Vector3 place, float yaw, float speed, float rise)
    {
        var (way, turned) = (place - Told, Angle.Yaw(yaw));
        IsOnFeet = rise is 0 or OnGround;
        var going = Vector3.Transform(Vector3.UnitZ, turned) * speed;
        var flat = new Vector2(way.X, way.Z).Length();
        if (flat > Shortest && !IsFar(place, speed))
        {
            // Whoever slides along something goes another way than they look, and slower.
            var along = new Vector3(way.X, 0, way.Z) / flat;
            if (Angle.Between(rotation, turned) < Straight) going = along * MathF.Max(Vector3.Dot(along, going), 0);
            // Stairs go on.
            if (IsOnFeet) going.Y = Math.Clamp(way.Y / flat, -1, 1) * going.Length();
        }
        Hear(place, turned, going);
        // A jump is over too soon to be corrected little by little.
        guess.Y = place.Y;
    }

    /// <summary>Nobody gets so far between two pieces of news.</summary>
    private bool IsFar(Vector3 place, float speed) => Vector3.Distance(place, Told) > MathF.Max(pace, speed) * LongestGuess;

    /// <summary>Where they are to be seen after so many seconds more.</summary>
    /// <param name="seen">Where they are seen now.</param>
    public Vector3 Move(Vector3 seen, float seconds)
    {
        if (IsMoving) guess += velocity * seconds;
        silence += seconds;
        IsLeap = isPut;
        isPut = false;
        if (IsLeap) return guess;
        return Maths.MoveTowards(seen, seen + (guess - seen) * MathF.Min(Haste * seconds, 1), 2 * pace * seconds);
    }

    /// <summary>
    /// Has a character go there. On their feet they have found the way past everything themselves; only who is in the air may meet
    /// something here before its news come.
    /// </summary>
    /// <param name="rise">How fast it jumps or falls besides.</param>
    public void Walk(CapsuleCharacter character, float rise, float seconds)
    {
        var (at, from) = (character.Transform, character.Transform.LocalPosition);
        var next = Move(from, seconds);
        if (IsLeap || IsOnFeet) character.Teleport(at.Parent?.ToWorld(next) ?? next);
        else character.Move(next - from + new Vector3(0, rise * seconds, 0));
    }

    public Quaternion Turn(Quaternion seen, float seconds)
    {
        var share = seconds < turnLeft ? seconds / turnLeft : 1;
        turnLeft -= seconds;
        return Quaternion.Slerp(seen, rotation, share);
    }
}
