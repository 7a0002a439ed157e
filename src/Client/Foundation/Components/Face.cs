namespace Client;

/// <summary>A character's face, which blinks from time to time. Animation clips call "Laugh" to make it laugh.</summary>
public sealed class Face : Component
{
    private const float BlinkTime = 0.1f;
    private const float MinBlinkInterval = 3;
    private const float MaxBlinkInterval = 5;

    // Seconds for which the eyes stay closed when a laughing character blinks.
    private const float LaughingBlinkTime = 0.7f;
    private const float MinLaughingBlinkInterval = 1;
    private const float MaxLaughingBlinkInterval = 2;

    /// <summary>The meshes for a face with closed eyes, for a laughing face, and for a laughing face with closed eyes.</summary>
    public Mesh blink;
    public Mesh? laugh;
    public Mesh joy;

    /// <summary>The open eyes, if they are a separate object. It is hidden while the eyes are closed.</summary>
    public SceneObject? eyes;

    private Model model;
    private Mesh? normalMesh;
    private double laughsUntil;
    private double nextChange;

    // The eyes start closed, and open in the first frame.
    private bool areClosed = true;

    /// <summary>Whether the character is asleep, with closed eyes.</summary>
    [NotASetting]
    public bool IsAsleep
    {
        get;
        set
        {
            if (field == value) return;
            (field, areClosed, nextChange) = (value, value, 0);
            Show();
        }
    }

    private bool IsLaughing => World.Time.Now < laughsUntil;

    public void Laugh(float seconds)
    {
        var wasLaughing = IsLaughing;
        laughsUntil = Math.Max(laughsUntil, World.Time.Now + seconds);
        if (wasLaughing || IsAsleep) return;
        areClosed = true;
        ToggleEyes();
    }

    protected override void OnCreate()
    {
        model = Get<Model>()!;
        normalMesh = model.Mesh;
    }

    protected override void OnFrame()
    {
        if (World.Time.Now >= nextChange && !IsAsleep) ToggleEyes();
    }

    /// <summary>Opens or closes the eyes, and sets the time of the next change.</summary>
    private void ToggleEyes()
    {
        areClosed = !areClosed;
        var now = World.Time.Now;
        // Use the character's position as a random number, so that characters don't all blink at the same time.
        var phase = Transform.Position.X * 7.31f + Transform.Position.Z * 3.77f + now;
        var share = (float)(phase - Math.Floor(phase));
        nextChange = now + (areClosed
            ? IsLaughing ? LaughingBlinkTime : BlinkTime
            : IsLaughing ? Maths.Lerp(MinLaughingBlinkInterval, MaxLaughingBlinkInterval, share)
                : Maths.Lerp(MinBlinkInterval, MaxBlinkInterval, share));
        if (IsLaughing) nextChange = Math.Min(nextChange, laughsUntil);
        Show();
    }

    private void Show()
    {
        model.Mesh = areClosed ? IsLaughing ? joy : blink : IsLaughing ? laugh ?? normalMesh : normalMesh;
        eyes?.IsActive = !areClosed;
    }
}
