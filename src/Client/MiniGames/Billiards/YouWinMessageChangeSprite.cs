namespace Client;

/// <summary>The banner at the end, which speaks of a victory unless it is told otherwise.</summary>
public sealed class YouWinMessageChangeSprite : Component
{
    public Image image;
    public Sprite? other;

    public void changeSprite() => image.Sprite = other;
}
