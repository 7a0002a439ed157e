/*
 * Fades in the total and its points, then the award's image and number, and waits before the next
 * step. Show fills in the texts before Begin draws the first, fully transparent frame.
 */
namespace Client;

/// <summary>Shows a player's total points and award for a level.</summary>
public sealed class UITankSettleTankTotal : UITankSettleStep
{
    public Text totalText;
    public Text score;
    public Text num;
    public Image image;
    public float animTime1 = 0.5f;
    public float animTime2 = 0.5f;
    public float endCallDelay = 3;

    private protected override float Length => animTime1 + animTime2;

    /// <summary>
    /// Skipping the animation shortens only the fade, so this wait still runs in full.
    /// </summary>
    private protected override float Pause => endCallDelay;

    public void Show(Action onFinished, int score, int award)
    {
        this.score.Value = $"{score}分";
        this.num.Value = $"x{award}";
        Begin(onFinished);
    }

    private protected override void Draw(float elapsedSeconds)
    {
        SetOpacity(elapsedSeconds / animTime1, totalText, score);
        // The value is negative until animTime1 has passed, and SetOpacity clamps it to 0.
        SetOpacity((elapsedSeconds - animTime1) / animTime2, image, num);
    }
}
