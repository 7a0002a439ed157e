using System.Numerics;

namespace Engine;

/// <summary>Plain text in the world, such as a name over a head.</summary>
public sealed class TextInWorld : PictureInWorld
{
    private const int PixelsHigh = 48;

    private Sprite? picture;

    public TextInWorld() => IsBillboard = true;

    public string Text { get; set => Change(ref field, value); } = "";

    /// <summary>The height of the letters in units of the world.</summary>
    public float Size { get; set; } = 0.3f;

    /// <summary>A text that would be wider, in units of the world, gets smaller letters.</summary>
    public float Widest { get; set; } = float.PositiveInfinity;

    public bool IsBold { get; set => Change(ref field, value); } = true;

    /// <summary>A thin rim around the letters, clear for none.</summary>
    public Color OutlineColor { get; set => Change(ref field, value); } = new(0.16f, 0.2f, 0.3f);

    private protected override Sprite? Shown =>
        Text.Length == 0 ? null : picture ??= TextPicture.Draw(Text, PixelsHigh, IsBold, OutlineColor);

    private protected override float Density => MathF.Max(PixelsHigh / Size, (Shown?.Width ?? 0) / Widest);

    /// <summary>Nobody reads letters from behind: there they are on the other side of a board, which may be fading.</summary>
    internal override void Write(QuadList quads, in Viewpoint view)
    {
        if (IsBillboard || Vector3.Dot(Transform.Forward, view.From(Transform.Position)) < 0) base.Write(quads, view);
    }

    private void Change<T>(ref T setting, T value)
    {
        if (EqualityComparer<T>.Default.Equals(setting, value)) return;
        setting = value;
        picture = null;
    }
}
