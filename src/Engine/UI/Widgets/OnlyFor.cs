namespace Engine;

/// <summary>Shows its object only on touchscreens, or only to players with a mouse.</summary>
public sealed class OnlyFor : Component
{
    private bool hasPressed;

    /// <summary>Whether the object is for players with a mouse, instead of those with a touchscreen.</summary>
    public bool Mouse { get; set; }

    /// <summary>Whether the object disappears once the player has pressed a key.</summary>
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
