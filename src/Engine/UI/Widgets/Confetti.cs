using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Pieces of coloured paper that fly up once from the centre of the UI rectangle, and then flutter down.</summary>
public sealed class Confetti : UIVisual
{
    private const int Pieces = 130;
    private const float Drag = 1.7f;
    private const float FadeTime = 1;

    /// <summary>Seconds until the last piece of paper has disappeared.</summary>
    private const float Duration = 6;

    private static readonly SKColor[] Papers = [0xFFFF6F91, 0xFFFFC23F, 0xFF4FA8F7, 0xFF62D2A2, 0xFFC9A7FF, 0xFFFFFFFF];

    private double began;

    protected override void OnStart() => began = World.Time.RealNow;

    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        var age = (float)(World.Time.RealNow - began);
        if (began == 0 || age >= Duration) return;
        alpha *= Math.Clamp((Duration - age) / FadeTime, 0, 1);
        for (var i = 0; i < Pieces; i++) PaintPiece(painter.Fill, canvas, size, i, age, alpha);
    }

    /// <summary>
    /// Paints a piece of paper. Its position depends only on its number and its age, so nothing has to be stored between frames.
    /// </summary>
    private static void PaintPiece(SKPaint paint, SKCanvas canvas, Vector2 size, int pieceNumber, float age, float alpha)
    {
        var aside = GetRandom(pieceNumber, 1) * 2 - 1;
        var sinks = 170 + 220 * GetRandom(pieceNumber, 2);
        var flown = (1 - MathF.Exp(-Drag * age)) / Drag;
        var up = size.Y * (0.9f + 0.9f * GetRandom(pieceNumber, 3)) * (1 - 0.3f * MathF.Abs(aside));
        canvas.Save();
        canvas.Translate(
            size.X / 2 + aside * size.X * 0.95f * flown + 24 * MathF.Sin(age * 3 + pieceNumber),
            size.Y * 0.55f - (up + sinks) * flown + sinks * age);
        canvas.RotateDegrees(360 * GetRandom(pieceNumber, 4) + age * (GetRandom(pieceNumber, 5) - 0.5f) * 500);
        // Change the height of the piece, so that it seems to turn over in the air.
        canvas.Scale(1, MathF.Cos(age * (4 + 5 * GetRandom(pieceNumber, 6)) + pieceNumber));
        paint.Color = Papers[pieceNumber % Papers.Length].WithAlpha((byte)(255 * alpha));
        canvas.DrawRect(-15, -9, 30, 18, paint);
        canvas.Restore();
    }

    /// <summary>Returns a number from 0 to 1 that looks random, but is always the same for the same arguments.</summary>
    private static float GetRandom(int pieceNumber, int valueNumber) =>
        (uint)ComputeHash(pieceNumber * 7 + valueNumber) / (float)uint.MaxValue;

    private static int ComputeHash(int value)
    {
        value = (value ^ value >>> 16) * 0x45d9f3b;
        value = (value ^ value >>> 16) * 0x45d9f3b;
        return value ^ value >>> 16;
    }
}
