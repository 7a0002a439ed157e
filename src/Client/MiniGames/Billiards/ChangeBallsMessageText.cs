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
        TimerScheduler.Instance.DelayCall(ShowTime, () =>
        {
            if (IsAlive) Object.IsActive = false;
        });
    }
}
