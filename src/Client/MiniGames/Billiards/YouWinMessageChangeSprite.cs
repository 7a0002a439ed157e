namespace Client;

/// <summary>
/// The banner at the end of a billiards match. It says that the player has won, until <see cref="changeSprite"/> changes it to a defeat.
/// </summary>
public sealed class YouWinMessageChangeSprite : Component
{
    public Image image;
    public Sprite? other;

    public void changeSprite() => image.Sprite = other;
}
