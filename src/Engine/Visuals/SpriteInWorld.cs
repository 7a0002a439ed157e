namespace Engine;

/// <summary>Shows a sprite in the world, 100 of its pixels to the unit.</summary>
public sealed class SpriteInWorld : PictureInWorld, ITinted
{
    public Sprite? Sprite { get; set; }

    private protected override Sprite? Shown => Sprite;

    private protected override float Density => 100;

    public bool SetColor(string name, Color value)
    {
        if (name is not ("_Color" or "_TintColor")) return false;
        Color = value;
        return true;
    }

    public Color GetColor(string name) => Color;
}
