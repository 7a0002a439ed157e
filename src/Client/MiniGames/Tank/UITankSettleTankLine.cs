/*
 * Fades in the image over animTime1 seconds, after which the base class runs onFinished without a
 * pause.
 */
namespace Client;

/// <summary>The line above the players' total points.</summary>
public sealed class UITankSettleTankLine : UITankSettleStep
{
    public Image image;
    public float animTime1 = 0.5f;

    private protected override float Length => animTime1;

    public void Show(Action onFinished) => Begin(onFinished);

    private protected override void Draw(float elapsedSeconds) => SetOpacity(elapsedSeconds / animTime1, image);
}
