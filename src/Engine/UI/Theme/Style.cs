using System.Numerics;

namespace Engine;

/// <summary>How a box and the text in it look, under a name of the theme.</summary>
public sealed class Style
{
    /// <summary>The box's colour, and the one it turns into toward the bottom.</summary>
    public Color Fill { get; set; } = Color.Clear;

    public Color? FillEnd { get; set; }

    /// <summary>How round the corners are: upper left, upper right, lower right, lower left.</summary>
    public Vector4 Radius { get; set; }

    public Color Border { get; set; } = Color.Clear;

    public float BorderWidth { get; set; }

    /// <summary>How far the soft shadow reaches; 0 for none.</summary>
    public float Shadow { get; set; }

    public Color ShadowColor { get; set; } = new(0.2f, 0.1f, 0.2f, 0.28f);

    public Color TextColor { get; set; } = Color.Black;

    public float TextSize { get; set; } = 36;

    public bool IsBold { get; set; }

    public Color TextOutline { get; set; } = Color.Clear;

    internal Style Copy() => (Style)MemberwiseClone();
}
