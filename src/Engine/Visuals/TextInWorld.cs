using System.Numerics;

namespace Engine;

/// <summary>Text in the world, such as the name above a player.</summary>
public sealed class TextInWorld : PictureInWorld
{
    private const int PixelHeight = 48;

    private Sprite? picture;

    public TextInWorld() => IsBillboard = true;

    public string Text { get; set => ChangeSetting(ref field, value); } = "";

    /// <summary>The height of the letters, in units.</summary>
    public float Size { get; set; } = 0.3f;

    /// <summary>The maximum width of the text, in units. Longer text is drawn smaller.</summary>
    public float Widest { get; set; } = float.PositiveInfinity;

    public bool IsBold { get; set => ChangeSetting(ref field, value); } = true;

    /// <summary>The colour of a thin outline around the letters. If it is transparent, there is no outline.</summary>
    public Color OutlineColor { get; set => ChangeSetting(ref field, value); } = new(0.16f, 0.2f, 0.3f);

    private protected override Sprite? CurrentSprite =>
        Text.Length == 0 ? null : picture ??= TextPicture.Draw(Text, PixelHeight, IsBold, OutlineColor);

    private protected override float PixelsPerUnit => MathF.Max(PixelHeight / Size, (CurrentSprite?.Width ?? 0) / Widest);

    /// <summary>
    /// Skips text that is seen from behind. Otherwise, text on the far side of a board would be visible while the board fades out.
    /// </summary>
    internal override void AddQuads(QuadList quads, in Viewpoint view)
    {
        if (IsBillboard || Vector3.Dot(Transform.Forward, view.GetDirectionFrom(Transform.Position)) < 0) base.AddQuads(quads, view);
    }

    private void ChangeSetting<T>(ref T setting, T value)
    {
        if (EqualityComparer<T>.Default.Equals(setting, value)) return;
        setting = value;
        picture = null;
    }
}
