namespace Client;

/// <summary>Says which balls the player's side has to pot.</summary>
public sealed class ChangeBallsMessageText : Component
{
    private const int ShowTime = 6000;

    public Sprite? SolidSpr;
    public Sprite? StripeSpr;
    public Image BallTypeImg;

    public void changeSprite(bool isSolid)
    {
        BallTypeImg.Sprite = isSolid ? SolidSpr : StripeSpr;
        this.After(ShowTime, () => Object.IsActive = false);
    }
}
