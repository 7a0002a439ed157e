namespace Engine;

/// <summary>
/// Shows its object only to fingers, or only to a mouse: a stick to those without keys, the keys' names to the others.
/// What is hidden still runs.
/// </summary>
public sealed class OnlyFor : Component
{
    private bool hasPressed;

    /// <summary>For who has a mouse and keys; else for fingers.</summary>
    public bool Mouse { get; set; }

    /// <summary>Goes with the first key that is pressed.</summary>
    public bool UntilKey { get; set; }

    private AlphaGroup Group => field ??= Get<AlphaGroup>() ?? Object.Add<AlphaGroup>();

    protected override void OnEnable() => Show();

    protected override void OnFrame()
    {
        hasPressed |= World.Input.IsAnyKeyDown;
        Show();
    }

    private void Show()
    {
        var isShown = World.Input.HasMouse == Mouse && !(UntilKey && hasPressed);
        (Group.Alpha, Group.TakesPointer) = (isShown ? 1 : 0, isShown);
    }
}
