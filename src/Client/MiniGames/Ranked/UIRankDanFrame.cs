namespace Client;

/// <summary>The frame around a player's picture that shows their grade in ranked mode.</summary>
public sealed class UIRankDanFrame : Component
{
    public Image _frameImg;

    public static void Show(Image frame, int gradeId)
    {
        frame.Object.IsActive = gradeId != 0;
        if (TableManager.Instance.GetQualifying_DanRewardsByID(gradeId) is { } row) Util.LoadAndSetImageSprite(frame, row.HeadFrame);
    }

    public void SetData(int gradeId) => Show(_frameImg, gradeId);
}
