namespace Client;

/// <summary>The banner at the end of a billiards match. It announces a win unless <see cref="changeSprite"/> is called.</summary>
public sealed class YouWinMessageChangeSprite : Component
{
    public Image image;
    public Sprite? other;

    public void changeSprite() => image.Sprite = other;
}
