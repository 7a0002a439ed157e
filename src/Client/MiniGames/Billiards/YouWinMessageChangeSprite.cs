namespace Client;

/// <summary>The banner at the end of a billiards match. It announces a win, or a loss after a call of <see cref="changeSprite"/>.</summary>
public sealed class YouWinMessageChangeSprite : Component
{
    public Image image;
    public Sprite? other;

    public void changeSprite() => image.Sprite = other;
}
