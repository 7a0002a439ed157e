namespace Engine;

/// <summary>Shows a sprite in the world, with 100 pixels per unit.</summary>
public sealed class SpriteInWorld : PictureInWorld
{
    public Sprite? Sprite { get; set; }

    private protected override Sprite? CurrentSprite => Sprite;

    private protected override float PixelsPerUnit => 100;
}
