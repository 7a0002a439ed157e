namespace Engine;

/// <summary>
/// Shows its object only on touchscreens, or only to players with a mouse. For example, a joystick is only needed on touchscreens. The
/// hidden object stays active.
/// </summary>
public sealed class OnlyFor : Component
{
    private bool hasPressed;

    /// <summary>Whether the object is shown to players with a mouse and a keyboard. If not, it is shown on touchscreens.</summary>
    public bool Mouse { get; set; }

    /// <summary>Whether the object disappears when the player presses the first key.</summary>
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
