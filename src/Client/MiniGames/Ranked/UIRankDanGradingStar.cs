/*
 * Looks up a grade in the table and shows its icon, with the first StarNum stars as earned.
 */
namespace Client;

/// <summary>The badge of a grade in ranked mode, with its stars.</summary>
public sealed class UIRankDanGradingStar : Component
{
    public Image _danImg;
    public Image[] _starImg = [];
    public Sprite _defaultStarSprite;
    public Sprite _getStarSprite;

    public void SetStarData(int gradeId)
    {
        // An unknown grade, such as 0, leaves the old picture, so callers hide the badge
        // themselves.
        if (TableManager.Instance.GetQualifying_DanRewardsByID(gradeId) is not { } row) return;
        Util.LoadAndSetImageSprite(_danImg, row.DanIcon);
        for (var i = 0; i < _starImg.Length; i++) _starImg[i].Sprite = i < row.StarNum ? _getStarSprite : _defaultStarSprite;
    }
}
