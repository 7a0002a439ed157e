using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>A team in the ranking that is shown during the bridge race.</summary>
public sealed class UIBridgeRaceMainUIRankItem : UIBridgeRaceRankItem
{
    private const int MaxNameLength = 10;

    public SceneObject bg1;

    /// <summary>The background for the player's own team.</summary>
    public SceneObject bg2;
    public Text textName1;
    public Text textName2;

    private protected override void ShowTeam(Record firstPlayer, Record secondPlayer, bool isOwnTeam)
    {
        textName1.Value = Util.GetAbbreviationName(firstPlayer.Nickname, MaxNameLength);
        textName2.Value = Util.GetAbbreviationName(secondPlayer.Nickname, MaxNameLength);
        bg1.IsActive = !isOwnTeam;
        bg2.IsActive = isOwnTeam;
    }
}
