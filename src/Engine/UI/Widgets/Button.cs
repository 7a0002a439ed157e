using System.Numerics;

namespace Engine;

/// <summary>Does something when it is clicked, and gives way a little while it is pressed.</summary>
public sealed class Button : Component, IPointerDown, IPointerUp, IPointerClick
{
    private const float Give = 0.94f;

    private bool isPressed;

    public Signal Click { get; set; } = new();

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

    /// <summary>Clicks the button as the pointer would.</summary>
    public void Invoke()
    {
        if (IsRunning && IsInteractable) Click.Invoke();
    }

    void IPointerDown.OnPointerDown(PointerEvent pointer)
    {
        if (!IsInteractable) return;
        isPressed = true;
        Transform.LocalScale *= Give;
    }

    void IPointerUp.OnPointerUp(PointerEvent pointer) => LetGo();

    void IPointerClick.OnPointerClick(PointerEvent pointer) => Invoke();

    protected override void OnEnable() => Show();

    protected override void OnDisable() => LetGo();

    private void LetGo()
    {
        if (!isPressed) return;
        isPressed = false;
        Transform.LocalScale /= Give;
    }

    private void Show()
    {
        var group = Object.Get<AlphaGroup>();
        if (group is null && IsInteractable) return;
        (group ?? Object.Add<AlphaGroup>()).Alpha = IsInteractable ? 1 : 0.5f;
    }
}
