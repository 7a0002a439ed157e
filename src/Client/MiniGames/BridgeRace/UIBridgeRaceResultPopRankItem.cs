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

    private protected override void ShowTeam(Record one, Record other, bool isOwn)
    {
        textPlayerName1.Value = one.Nickname;
        textPlayerName2.Value = other.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(imgAvatar1, one.AvatarUrl, defaultAvatarSprite);
        FormTeamDataManager.Instance.ShowHeadPic(imgAvatar2, other.AvatarUrl, defaultAvatarSprite);
        bg.IsActive = !isOwn;
        bgSelf.IsActive = isOwn;
    }
}
