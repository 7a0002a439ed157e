/*
 * Manages the copies of two templates on the race's main screen: ranking rows and name tips. Each
 * racer's tip is added and removed on its own, while the rows are rebuilt from the whole ranking
 * by the shared ShowRanking.
 */
using Rank = DefProto.BridgeRace.Types.Rank;
using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>Shows the ranking of the teams during the bridge race, and the names above the racers.</summary>
public sealed partial class UISubGameBridgeRaceMain
{
    /// <summary>Contains the ranking of the teams.</summary>
    public SceneObject tabScrollView;
    public UIBridgeRaceMainUIRankItem itemTemplate;
    public UIBridgeRacePlayerTip playerTipTemplate;

    private readonly List<UIBridgeRaceMainUIRankItem> itemList = [];
    private readonly List<UIBridgeRacePlayerTip> playerTips = [];

    public UIBridgeRacePlayerTip AddPlayerTip(BridgeRacePlayer player)
    {
        // Copied next to the template, under the same parent.
        var tip = playerTipTemplate.Object.CopyTo(playerTipTemplate.Object.Parent).Get<UIBridgeRacePlayerTip>()!;
        tip.Object.IsActive = true;
        tip.InitData(player);
        playerTips.Add(tip);
        return tip;
    }

    public void RemovePlayerTip(UIBridgeRacePlayerTip tip)
    {
        // Taken off the list first, so that it holds no destroyed tip.
        playerTips.Remove(tip);
        Util.DestroySceneObject(tip);
    }

    private void OnRankUpdate()
    {
        // Does nothing until the race has a ranking.
        if (subGameMode is { rankList: { } ranks } game) ShowTeams(ranks, game.GetPlayerGameDataWithTeamID);
    }

    public void ShowTeams(List<Rank> ranks, Func<int, List<Record>> getMembers) =>
        UIBridgeRaceRankItem.ShowRanking(itemList, itemTemplate, tabScrollView, ranks, getMembers);
}
