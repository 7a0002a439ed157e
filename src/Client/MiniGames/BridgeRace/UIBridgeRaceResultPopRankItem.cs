/*
 * Fills a row of the final ranking with both players' full names and pictures. The base class
 * calls ShowTeam only when the row gets a different team, so a new score alone doesn't request the
 * pictures again.
 */
using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>A team in the ranking after the bridge race.</summary>
public sealed class UIBridgeRaceResultPopRankItem : UIBridgeRaceRankItem
{
    public SceneObject bg;
    public SceneObject bgSelf;
    public Image imgAvatar1;
    public Image imgAvatar2;
    public Text textPlayerName1;
    public Text textPlayerName2;

    /// <summary>Shown until a player's own picture has been loaded.</summary>
    public Sprite? defaultAvatarSprite;

    private protected override void ShowTeam(Record firstPlayer, Record secondPlayer, bool isOwnTeam)
    {
        textPlayerName1.Value = firstPlayer.Nickname;
        textPlayerName2.Value = secondPlayer.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(imgAvatar1, firstPlayer.AvatarUrl, defaultAvatarSprite);
        FormTeamDataManager.Instance.ShowHeadPic(imgAvatar2, secondPlayer.AvatarUrl, defaultAvatarSprite);
        // Exactly one background is active, so a reused row switches both.
        bg.IsActive = !isOwnTeam;
        bgSelf.IsActive = isOwnTeam;
    }
}
