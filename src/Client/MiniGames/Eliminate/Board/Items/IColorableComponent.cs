namespace Mellowfig.Scripts.Items;

/// <summary>Gives a piece its colour, and with it its shape.</summary>
public sealed class IColorableComponent : Component
{
    /// <summary>One for each colour.</summary>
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

    /// <summary>The next colour that the server's seed gives for the piece's square.</summary>
    public void RandomizeColor()
    {
        if (Get<Item>()?.square is { } square && SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is { } game)
            SetColor(game.GenColor(square));
    }
}
