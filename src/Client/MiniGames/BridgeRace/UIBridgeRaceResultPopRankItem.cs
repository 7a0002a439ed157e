using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>A team's place after the race.</summary>
public sealed class UIBridgeRaceResultPopRankItem : UIBridgeRaceRankItem
{
    public SceneObject bg;
    public SceneObject bgSelf;
    public Image imgAvatar1;
    public Image imgAvatar2;
    public Text textPlayerName1;
    public Text textPlayerName2;

    /// <summary>Shown until the picture is there.</summary>
    public Sprite? defaultAvatarSprite;

    private string avatarUrl1 = "";
    private string avatarUrl2 = "";

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<string, Sprite>(EventType.FormTeamHeadIconLoad, OnPicture);

    protected override void OnDisable() => EventDispatcher.Forget(this);

    private protected override void ShowTeam(Record one, Record other, bool isOwn)
    {
        textPlayerName1.Value = one.Nickname;
        textPlayerName2.Value = other.Nickname;
        (avatarUrl1, avatarUrl2) = (one.AvatarUrl, other.AvatarUrl);
        imgAvatar1.Sprite = Find(avatarUrl1);
        imgAvatar2.Sprite = Find(avatarUrl2);
        bg.IsActive = !isOwn;
        bgSelf.IsActive = isOwn;
    }

    private Sprite? Find(string url) => (url.Length == 0 ? null : FormTeamDataManager.Instance.GetHeadPic(url)) ?? defaultAvatarSprite;

    private void OnPicture(string url, Sprite picture)
    {
        if (url == avatarUrl1) imgAvatar1.Sprite = picture;
        if (url == avatarUrl2) imgAvatar2.Sprite = picture;
    }
}
