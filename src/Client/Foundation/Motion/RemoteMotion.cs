namespace Client;

/// <summary>
/// Calculates where to show a character that another client moves. Ten times a second, an update corrects the predicted movement.
/// </summary>
public sealed class RemoteMotion
{
    /// <summary>
    /// Seconds for which a character's movement is predicted without updates. Connections can stall for up to 0.6 s. After a longer
    /// silence, the character stops.
    /// </summary>
    private const float LongestGuess = 0.7f;

    /// <summary>Seconds by which updates about a moving character may arrive early or late.</summary>
    private const float Jitter = 0.25f;
    private const float NewsWeight = 0.25f;

    /// <summary>The smallest cosine of the angle between two movements that count as the same direction.</summary>
    private const float SameWay = 0.9f;

    /// <summary>Degrees that a character may turn between two updates and still count as walking straight ahead.</summary>
    private const float Straight = 5;

    /// <summary>Assumed speed in units per second, until an update reports a faster one.</summary>
    private const float WalkPace = 4;

    /// <summary>How quickly a character is moved towards its predicted position. Higher values are faster, but less smooth.</summary>
    private const float Haste = 10;

    /// <summary>
    /// Seconds that a character takes to turn. Turning lasts slightly longer than the time between two updates, so that characters turn
    /// without pauses.
    /// </summary>
    private const float TurnTime = 0.15f;

    /// <summary>Movements below this length, in units, are too short to calculate their direction and slope.</summary>
    private const float Shortest = 0.05f;

    /// <summary>
    /// Vertical speed of characters that stand or walk, because they are pressed to the ground. Other speeds mean a jump or a fall.
    /// </summary>
    private const float OnGround = -4;

    /// <summary>
    /// Updates with larger positions or speeds are ignored as invalid. Otherwise, the search for obstacles on the way might never end.
    /// </summary>
    private const float Farthest = 10_000;

    private Vector3 guess;
    private Vector3 velocity;
    private Quaternion rotation = Quaternion.Identity;
    private float silence;
    private float turnLeft;

    /// <summary>The speed of the character's last movement, in units per second.</summary>
    private float pace = WalkPace;
    private bool isPut;

    /// <summary>The character's position according to the last update.</summary>
    public Vector3 Told { get; private set; }

    /// <summary>Whether the character is still moving, judging by the last update.</summary>
    public bool IsMoving => velocity != default && silence < LongestGuess;

    /// <summary>
    /// Whether the character stands or walks. The update decides this, not the ground below the character in this client.
    /// </summary>
    public bool IsOnFeet { get; private set; } = true;

    /// <summary>Whether the character is still turning in the direction of the last update.</summary>
    public bool IsTurning => turnLeft > 0;

    /// <summary>Whether the last step teleported the character, regardless of obstacles.</summary>
    public bool IsLeap { get; private set; }

    /// <summary>Places the character, and discards all earlier updates.</summary>
    public void Begin(Vector3 place)
    {
        Told = guess = place;
        velocity = default;
        isPut = false;
        turnLeft = 0;
    }

    /// <summary>Corrects the predicted movement with an update.</summary>
    /// <param name="age">Seconds since the update was sent, or 0 if unknown.</param>
    public void Hear(Vector3 place, Quaternion turned, Vector3 going, float age = 0)
    {
        if (!(place.Length() < Farthest && going.Length() < Farthest)) return;
        isPut |= IsFar(place, going.Length());
        if (going != default) pace = MathF.Max(going.Length(), WalkPace);
        Told = place;
        place += going * age;
        // After a change of direction, the predicted position is wrong, so use the reported one.
        var goesOn = Vector3.Dot(velocity, going) > SameWay * velocity.Length() * going.Length();
        var isOnTheWay = IsMoving && goesOn && Vector3.Distance(place, guess) < pace * Jitter;
        guess = isOnTheWay ? Vector3.Lerp(guess, place, NewsWeight) : place;
        (rotation, velocity, silence, turnLeft) = (turned, going, 0, TurnTime);
    }

    /// <summary>Corrects the predicted movement of a character that moves in the direction it faces.</summary>
    /// <param name="rise">Vertical speed while jumping or falling, in units per second.</param>
    public void Hear(Vector3 place, float yaw, float speed, float rise)
    {
        var (way, turned) = (place - Told, Angle.Yaw(yaw));
        IsOnFeet = rise is 0 or OnGround;
        var going = Vector3.Transform(Vector3.UnitZ, turned) * speed;
        var flat = new Vector2(way.X, way.Z).Length();
        if (flat > Shortest && !IsFar(place, speed))
        {
            // A character that slides along a wall doesn't move in the direction it faces, and is slower.
            var along = new Vector3(way.X, 0, way.Z) / flat;
            if (Angle.Between(rotation, turned) < Straight) going = along * MathF.Max(Vector3.Dot(along, going), 0);
            // Keep going up or down, because stairs usually continue.
            if (IsOnFeet) going.Y = Math.Clamp(way.Y / flat, -1, 1) * going.Length();
        }
        Hear(place, turned, going);
        // Jumps are too short for gradual corrections, so use the reported height at once.
        guess.Y = place.Y;
    }

    /// <summary>
    /// Returns whether a position is too far away to be reached between two updates. In this case, the character was teleported.
    /// </summary>
    private bool IsFar(Vector3 place, float speed) => Vector3.Distance(place, Told) > MathF.Max(pace, speed) * LongestGuess;

    /// <summary>Returns the position at which to show the character next.</summary>
    /// <param name="seen">The position at which it is shown now.</param>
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
    /// Moves a character to its next position. On the ground, obstacles are ignored, because the character's own client has already avoided
    /// them.
    /// </summary>
    /// <param name="rise">Vertical speed while jumping or falling, in units per second.</param>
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
