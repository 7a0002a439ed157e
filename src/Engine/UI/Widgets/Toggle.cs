namespace Engine;

/// <summary>Is on or off, alone or as one choice of a <see cref="ToggleGroup"/>.</summary>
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
            if (value && Group is { } group) group.Choose(this);
            Changed.Invoke(value);
        }
    }

    public ToggleGroup? Group { get; set; }

    /// <summary>Shown while it is on, and while it is off.</summary>
    public SceneObject? OnLook { get; set; }

    public SceneObject? OffLook { get; set; }

    public bool IsInteractable { get; set; } = true;

    /// <summary>Raised by every change, also by code.</summary>
    public Signal<bool> Changed { get; set; } = new();

    /// <summary>Switches without telling anybody.</summary>
    public void SetSilently(bool isOn)
    {
        var changed = Changed;
        Changed = new Signal<bool>();
        IsOn = isOn;
        Changed = changed;
    }

    void IPointerClick.OnPointerClick(PointerEvent pointer)
    {
        if (!IsInteractable || IsOn && Group is { MayBeNone: false }) return;
        World.Ui.TellClicked();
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
