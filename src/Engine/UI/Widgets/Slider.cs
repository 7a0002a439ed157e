using System.Numerics;

namespace Engine;

/// <summary>Shows a number, which the player can change by moving a knob.</summary>
public sealed class Slider : Component, IPointerDown, IPointerHeld
{
    public float Least { get; set; }

    public float Most { get; set; } = 1;

    public float Value
    {
        get;
        set
        {
            value = Math.Clamp(value, Least, Most);
            if (IsWhole) value = MathF.Round(value);
            if (field == value) return;
            field = value;
            if (!IsCreated) return;
            Show();
            Changed.Invoke(value);
        }
    }

    /// <summary>Whether the value is always a whole number.</summary>
    public bool IsWhole { get; set; }

    /// <summary>Whether the slider only shows its value, without letting the player change it.</summary>
    public bool IsDisplay { get; set; }

    /// <summary>The part of the slider that grows with the value.</summary>
    public Image? Fill { get; set; }

    public UIRect? Knob { get; set; }

    public Signal<float> Changed { get; set; } = new();

    void IPointerDown.OnPointerDown(PointerEvent pointer) => SetValueFromPointer(pointer);

    void IPointerHeld.OnPointerHeld(PointerEvent pointer) => SetValueFromPointer(pointer);

    protected override void OnEnable() => Show();

    private void SetValueFromPointer(PointerEvent pointer)
    {
        if (IsDisplay || Object.Get<UIRect>() is not { Width: > 0 } rect) return;
        var at = rect.FromSurface(pointer.Position).X - rect.Corner.X;
        Value = Maths.Lerp(Least, Most, at / rect.Width);
    }

    private void Show()
    {
        var share = Maths.InverseLerp(Least, Most, Value);
        if (Fill is { } fill) fill.Fill = share;
        if (Knob is { } knob) knob.At = new Anchor(new Vector2(share, 0.5f), new Vector2(share, 0.5f), new Vector2(0.5f));
    }
}
