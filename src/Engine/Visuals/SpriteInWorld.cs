namespace Engine;

/// <summary>Shows a sprite in the world. 100 of its pixels are one unit long.</summary>
public sealed class SpriteInWorld : PictureInWorld
{
    public Sprite? Sprite { get; set; }

    private protected override Sprite? CurrentSprite => Sprite;

    private protected override float PixelsPerUnit => 100;
}
