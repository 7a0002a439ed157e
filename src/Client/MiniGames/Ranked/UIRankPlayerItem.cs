namespace Client;

/// <summary>A player's name and picture, with the frame of their grade in ranked mode.</summary>
public sealed class UIRankPlayerItem : Component
{
    private const int LongestName = 10;

    public Image _playerIconImg;
    public Text _playerNameTxt;
    public Sprite? _defaultPlayerIcon;
    public Image _frameImg;

    public void SetData(string iconUrl, string name, int gradeId)
    {
        if (iconUrl.Length > 0) FormTeamDataManager.Instance.ShowHeadPic(_playerIconImg, iconUrl, _defaultPlayerIcon);
        _playerNameTxt.Value = Util.GetAbbreviationName(name, LongestName);
        UIRankDanFrame.Show(_frameImg, gradeId);
    }
}
