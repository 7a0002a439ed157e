namespace Client;

/// <summary>
/// A face that lives: it blinks now and then, and laughs when it is told to. Its model shows one mesh after the other, so that all
/// who look alike are drawn together. Clips start a laugh by a call of "Laugh".
/// </summary>
public sealed class Face : Component
{
    private const float BlinkTime = 0.1f;
    private const float ShortestLook = 3;
    private const float LongestLook = 5;

    // While somebody laughs.
    private const float JoyTime = 0.7f;
    private const float ShortestJoyfulLook = 1;
    private const float LongestJoyfulLook = 2;

    /// <summary>What the model shows in place of its own mesh: with the eyes closed, laughing, and both at once.</summary>
    public Mesh blink;
    public Mesh? laugh;
    public Mesh joy;

    /// <summary>Open eyes that are things of their own.</summary>
    public SceneObject? eyes;

    private Model model;
    private Mesh? calm;
    private double laughsUntil;
    private double nextChange;

    // They are opened in the first frame.
    private bool areClosed = true;

    /// <summary>Keeps the eyes closed, as in sleep.</summary>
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

    /// <summary>Opens the eyes, or closes them.</summary>
    private void Change()
    {
        areClosed = !areClosed;
        var now = World.Time.Now;
        // Everybody has a time of their own. The world's chance is for what counts.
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
