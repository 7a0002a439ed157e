namespace Engine;

/// <summary>A switch that is either on or off. In a <see cref="ToggleGroup"/>, only one toggle can be on.</summary>
public sealed class Toggle : Component, IPointerClick
{
    public bool IsOn
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (!IsCreated) return;
            Show();
            if (value && Group is { } group) group.SwitchOffOthers(this);
            Changed.Invoke(value);
        }
    }

    public ToggleGroup? Group { get; set; }

    /// <summary>The object that is visible while the toggle is on. While it is off, <see cref="OffLook"/> is visible.</summary>
    public SceneObject? OnLook { get; set; }

    public SceneObject? OffLook { get; set; }

    public bool IsInteractable { get; set; } = true;

    /// <summary>Raised when the player or the game switches the toggle.</summary>
    public Signal<bool> Changed { get; set; } = new();

    /// <summary>Switches the toggle without raising <see cref="Changed"/>.</summary>
    public void SetWithoutEvent(bool isOn)
    {
        var changed = Changed;
        Changed = new Signal<bool>();
        IsOn = isOn;
        Changed = changed;
    }

    void IPointerClick.OnPointerClick(PointerEvent pointer)
    {
        if (!IsInteractable || IsOn && Group is { MayBeNone: false }) return;
        World.Ui.OnClicked();
        IsOn = !IsOn;
    }

    protected override void OnEnable()
    {
        Group?.Add(this);
        Show();
    }

    protected override void OnDisable() => Group?.Remove(this);

    private void Show()
    {
        if (OnLook is { } on) on.IsActive = IsOn;
        if (OffLook is { } off) off.IsActive = !IsOn;
    }
}
