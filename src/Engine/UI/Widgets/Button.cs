namespace Engine;

/// <summary>Does something when it is clicked, and gives way a little while it is pressed.</summary>
public sealed class Button : Component, IPointerDown, IPointerUp, IPointerClick, IPointerHover
{
    private const float Pressed = 0.94f;
    private const float Hovered = 1.03f;

    private readonly List<Func<bool>> due = [];
    private bool isHovered;
    private double clicked = double.NegativeInfinity;

    public Signal Click { get; set; } = new();

    /// <summary>A surface that only takes taps, such as the dark behind a window, stays as it is.</summary>
    public bool IsSurface { get; set; }

    /// <summary>Leads out of where the player is, or changes nothing: the Escape key presses it.</summary>
    public bool IsWayOut { get; set; }

    /// <summary>Takes clicks; else it is drawn pale.</summary>
    public bool IsInteractable
    {
        get;
        set
        {
            field = value;
            if (IsCreated) Show();
        }
    } = true;

    /// <summary>
    /// Something that its click has set off is still to come, or has come while a finger may be on its way to a second click.
    /// </summary>
    private bool IsResting
    {
        get
        {
            if (due.Count == 0) return false;
            if (World.Time.RealNow < clicked + Pointer.DoubleClickTime || due.Exists(isDue => isDue())) return true;
            due.Clear();
            return false;
        }
    }

    /// <summary>Clicks the button as the pointer would.</summary>
    public void Invoke()
    {
        if (!IsRunning || !IsInteractable || IsResting) return;
        clicked = World.Time.RealNow;
        World.Ui.Run(this, Click.Invoke);
    }

    /// <summary>It takes no further click as long as this holds: whoever clicks twice means one deed.</summary>
    public void RestWhile(Func<bool> isDue) => due.Add(isDue);

    void IPointerDown.OnPointerDown(PointerEvent pointer)
    {
        if (IsInteractable) Swell(Pressed);
    }

    void IPointerUp.OnPointerUp(PointerEvent pointer) => Swell(isHovered ? Hovered : 1);

    void IPointerHover.OnPointerEnter(PointerEvent pointer)
    {
        if (!IsInteractable) return;
        isHovered = true;
        Swell(Hovered);
    }

    void IPointerHover.OnPointerExit(PointerEvent pointer)
    {
        isHovered = false;
        Swell(1);
    }

    void IPointerClick.OnPointerClick(PointerEvent pointer)
    {
        if (!IsInteractable) return;
        World.Ui.TellClicked();
        Invoke();
    }

    protected override void OnEnable() => Show();

    protected override void OnDisable()
    {
        isHovered = false;
        Swell(1);
    }

    private void Swell(float by)
    {
        if (!IsSurface && Object.Get<UIRect>() is { } rect) rect.Swell = by;
    }

    private void Show()
    {
        var group = Object.Get<AlphaGroup>();
        if (group is null && IsInteractable) return;
        (group ?? Object.Add<AlphaGroup>()).Alpha = IsInteractable ? 1 : 0.5f;
    }
}
