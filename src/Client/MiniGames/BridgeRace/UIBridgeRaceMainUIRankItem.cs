using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>A team in the ranking that is shown during the bridge race.</summary>
public sealed class UIBridgeRaceMainUIRankItem : UIBridgeRaceRankItem
{
    private const int LongestName = 10;

    public SceneObject bg1;

    /// <summary>The background for the player's own team.</summary>
    public SceneObject bg2;
    public Text textName1;
    public Text textName2;

    private protected override void ShowTeam(Record one, Record other, bool isOwn)
    {
        textName1.Value = Util.GetAbbreviationName(one.Nickname, LongestName);
        textName2.Value = Util.GetAbbreviationName(other.Nickname, LongestName);
        bg1.IsActive = !isOwn;
        bg2.IsActive = isOwn;
    }
}
