namespace Mellowfig.Scripts.Items;

/// <summary>Holds the colour of a piece, and shows the sprite for it.</summary>
public sealed class IColorableComponent : Component
{
    /// <summary>The piece's sprite for each colour.</summary>
    public Sprite[] Sprites = [];
    public SpriteInWorld directSpriteRenderer;

    public int color { get; private set; }

    public void SetColor(int _color)
    {
        if (_color < 0 || _color >= Sprites.Length) return;
        color = _color;
        directSpriteRenderer.Sprite = Sprites[_color];
        Get<Item>()?.OnColorChanged();
    }

    /// <summary>Gives the piece the next colour from the server's random seed.</summary>
    public void RandomizeColor()
    {
        if (Get<Item>()?.square is { } square && SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is { } game)
            SetColor(game.GenColor(square));
    }
}
