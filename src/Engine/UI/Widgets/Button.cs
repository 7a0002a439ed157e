namespace Engine;

/// <summary>Raises an event when it is clicked. It shrinks a little while it is pressed.</summary>
public sealed class Button : Component, IPointerDown, IPointerUp, IPointerClick, IPointerHover
{
    private const float PressedScale = 0.94f;
    private const float HoveredScale = 1.03f;

    private readonly List<Func<bool>> due = [];
    private bool isHovered;
    private double clicked = double.NegativeInfinity;

    public Signal Click { get; set; } = new();

    /// <summary>
    /// Whether the button keeps its size when it is pressed. This is meant for large areas, such as the dark background behind a window.
    /// </summary>
    public bool IsSurface { get; set; }

    /// <summary>Whether the Escape key presses the button. This is meant for buttons that close something or change nothing.</summary>
    public bool IsWayOut { get; set; }

    /// <summary>Whether the button can be clicked. If not, it is half transparent.</summary>
    public bool IsInteractable
    {
        get;
        set
        {
            field = value;
            if (IsCreated) Show();
        }
    } = true;

    /// <summary>Whether to ignore clicks, because the last click's action isn't finished, or because this may be a double click.</summary>
    private bool IgnoresClicks
    {
        get
        {
            if (due.Count == 0) return false;
            if (World.Time.RealNow < clicked + Pointer.DoubleClickTime || due.Exists(isDue => isDue())) return true;
            due.Clear();
            return false;
        }
    }

    /// <summary>Clicks the button from code. Unlike a click by the player, this doesn't raise <see cref="UiSystem.Clicked"/>.</summary>
    public void Invoke()
    {
        if (!IsRunning || !IsInteractable || IgnoresClicks) return;
        clicked = World.Time.RealNow;
        World.Ui.Run(this, Click.Invoke);
    }

    /// <summary>Ignores further clicks while a condition is true. Otherwise, a double click would run the same action twice.</summary>
    public void IgnoreClicksWhile(Func<bool> condition) => due.Add(condition);

    void IPointerDown.OnPointerDown(PointerEvent pointer)
    {
        if (IsInteractable) Swell(PressedScale);
    }

    void IPointerUp.OnPointerUp(PointerEvent pointer) => Swell(isHovered ? HoveredScale : 1);

    void IPointerHover.OnPointerEnter(PointerEvent pointer)
    {
        if (!IsInteractable) return;
        isHovered = true;
        Swell(HoveredScale);
    }

    void IPointerHover.OnPointerExit(PointerEvent pointer)
    {
        isHovered = false;
        Swell(1);
    }

    void IPointerClick.OnPointerClick(PointerEvent pointer)
    {
        if (!IsInteractable) return;
        World.Ui.OnClicked();
        Invoke();
    }

    protected override void OnEnable() => Show();

    protected override void OnDisable()
    {
        isHovered = false;
        Swell(1);
    }

    private void Swell(float scale)
    {
        if (!IsSurface && Object.Get<UIRect>() is { } rect) rect.Swell = scale;
    }

    private void Show()
    {
        var group = Object.Get<AlphaGroup>();
        if (group is null && IsInteractable) return;
        (group ?? Object.Add<AlphaGroup>()).Alpha = IsInteractable ? 1 : 0.5f;
    }
}
