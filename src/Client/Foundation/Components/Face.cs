namespace Client;

/// <summary>A character's face, which blinks from time to time. Animation clips call "Laugh" to make it laugh.</summary>
public sealed class Face : Component
{
    private const float BlinkTime = 0.1f;
    private const float ShortestLook = 3;
    private const float LongestLook = 5;

    // Seconds that the eyes stay closed while a character laughs. They also close more often then.
    private const float JoyTime = 0.7f;
    private const float ShortestJoyfulLook = 1;
    private const float LongestJoyfulLook = 2;

    /// <summary>Meshes that replace the face's normal mesh: with closed eyes, laughing, and laughing with closed eyes.</summary>
    public Mesh blink;
    public Mesh? laugh;
    public Mesh joy;

    /// <summary>The open eyes, if they are a separate object. It is hidden while the eyes are closed.</summary>
    public SceneObject? eyes;

    private Model model;
    private Mesh? calm;
    private double laughsUntil;
    private double nextChange;

    // The eyes are closed at first, and open in the first frame.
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
        Change();
    }

    protected override void OnCreate()
    {
        model = Get<Model>()!;
        calm = model.Mesh;
    }

    protected override void OnFrame()
    {
        if (World.Time.Now >= nextChange && !IsAsleep) Change();
    }

    /// <summary>Opens or closes the eyes, and decides when to do so again.</summary>
    private void Change()
    {
        areClosed = !areClosed;
        var now = World.Time.Now;
        // Calculate the moment from the character's position, so that characters don't all blink at the same time.
        var own = Transform.Position.X * 7.31f + Transform.Position.Z * 3.77f + now;
        var share = (float)(own - Math.Floor(own));
        nextChange = now + (areClosed
            ? IsLaughing ? JoyTime : BlinkTime
            : IsLaughing ? Maths.Lerp(ShortestJoyfulLook, LongestJoyfulLook, share) : Maths.Lerp(ShortestLook, LongestLook, share));
        if (IsLaughing) nextChange = Math.Min(nextChange, laughsUntil);
        Show();
    }

    private void Show()
    {
        model.Mesh = areClosed ? IsLaughing ? joy : blink : IsLaughing ? laugh ?? calm : calm;
        eyes?.IsActive = !areClosed;
    }
}
