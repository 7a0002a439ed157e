using System.Globalization;
using System.Numerics;

namespace Engine;

/// <summary>A colour and its opacity, with values from 0 to 1. In content files, it is written as "#RRGGBB" or "#RRGGBBAA".</summary>
public readonly record struct Color(float R, float G, float B, float A = 1) : IParsable<Color>
{
    public static Color White { get; } = new(1, 1, 1);

    public static Color Black { get; } = new(0, 0, 0);

    public static Color Clear { get; }

    public Vector4 Vector => new(R, G, B, A);

    /// <summary>The colour as a single number, with red in the lowest byte and the opacity in the highest.</summary>
    public uint Rgba => ToByte(R) | ToByte(G) << 8 | ToByte(B) << 16 | ToByte(A) << 24;

    public static Color Parse(string text, IFormatProvider? provider) =>
        TryParse(text, provider, out var color) ? color : throw new FormatException($"\"{text}\" is no colour.");

    public static bool TryParse(string? text, IFormatProvider? provider, out Color result)
    {
        result = default;
        if (text is null || text.Length is not (7 or 9) || text[0] != '#') return false;
        if (!uint.TryParse(text.AsSpan(1), NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var bits)) return false;
        if (text.Length == 7) bits = bits << 8 | 0xff;
        result = new Color((bits >> 24) / 255f, (bits >> 16 & 0xff) / 255f, (bits >> 8 & 0xff) / 255f, (bits & 0xff) / 255f);
        return true;
    }

    /// <summary>Converts an <see cref="Rgba"/> number to a colour.</summary>
    public static Color FromRgba(uint rgba) =>
        new((rgba & 0xff) / 255f, (rgba >> 8 & 0xff) / 255f, (rgba >> 16 & 0xff) / 255f, (rgba >> 24) / 255f);

    public static Color Lerp(Color from, Color to, float amount)
    {
        var mixed = Vector4.Lerp(from.Vector, to.Vector, Math.Clamp(amount, 0, 1));
        return new Color(mixed.X, mixed.Y, mixed.Z, mixed.W);
    }

    public static Color operator *(Color a, Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public Color WithAlpha(float alpha) => this with { A = alpha };

    private static uint ToByte(float value) => (uint)(Math.Clamp(value, 0, 1) * 255 + 0.5f);
}
