namespace Client;

/// <summary>A message that tells a billiards player whether to pot the solid or the striped balls.</summary>
public sealed class ChangeBallsMessageText : Component
{
    private const int ShowTime = 6000;

    public Sprite? SolidSpr;
    public Sprite? StripeSpr;
    public Image BallTypeImg;

    public void changeSprite(bool playsSolids)
    {
        BallTypeImg.Sprite = playsSolids ? SolidSpr : StripeSpr;
        this.RunAfter(ShowTime, () => Object.IsActive = false);
    }
}
