namespace Client;

/// <summary>A player's portrait with the frame of their grade.</summary>
public sealed class UIRankPlayerItem : Component
{
    private const int LongestName = 10;

    public Image _playerIconImg;
    public Text _playerNameTxt;
    public Sprite? _defaultPlayerIcon;
    public Image _frameImg;

    private string photoUrl = "";

    public void SetData(string iconUrl, string name, int dan)
    {
        photoUrl = iconUrl;
        if (iconUrl.Length > 0) _playerIconImg.Sprite = FormTeamDataManager.Instance.GetHeadPic(iconUrl) ?? _defaultPlayerIcon;
        _playerNameTxt.Value = Util.GetAbbreviationName(name, LongestName);
        UIRankDanFrame.Show(_frameImg, dan);
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<string, Sprite>(EventType.FormTeamHeadIconLoad, OnHeadPicLoaded);

    protected override void OnDisable() => EventDispatcher.Forget(this);

    private void OnHeadPicLoaded(string url, Sprite picture)
    {
        if (photoUrl.Length > 0 && photoUrl == url) _playerIconImg.Sprite = picture;
    }
}
