using System.Numerics;

namespace Engine;

/// <summary>The look of a box and the text in it. The theme stores each style under a name.</summary>
public sealed class Style
{
    /// <summary>
    /// The colour of the box. If <see cref="FillEnd"/> is set, the box gradually changes to that colour towards the bottom.
    /// </summary>
    public Color Fill { get; set; } = Color.Clear;

    public Color? FillEnd { get; set; }

    /// <summary>The radius of each corner: upper left, upper right, lower right and lower left.</summary>
    public Vector4 Radius { get; set; }

    public Color Border { get; set; } = Color.Clear;

    public float BorderWidth { get; set; }

    /// <summary>How far the soft shadow reaches, in surface units, or 0 for no shadow.</summary>
    public float Shadow { get; set; }

    public Color ShadowColor { get; set; } = new(0.2f, 0.1f, 0.2f, 0.28f);

    public Color TextColor { get; set; } = Color.Black;

    public float TextSize { get; set; } = 36;

    public bool IsBold { get; set; }

    public Color TextOutline { get; set; } = Color.Clear;

    internal Style Copy() => (Style)MemberwiseClone();
}
