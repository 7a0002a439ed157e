namespace Client;

/// <summary>The line above the players' total points.</summary>
public sealed class UITankSettleTankLine : UITankSettleStep
{
    public Image image;
    public float animTime1 = 0.5f;

    private protected override float Length => animTime1;

    public void Show(Action endCallBack) => Begin(endCallBack);

    private protected override void Draw(float elapsedSeconds) => Fade(elapsedSeconds / animTime1, image);
}
