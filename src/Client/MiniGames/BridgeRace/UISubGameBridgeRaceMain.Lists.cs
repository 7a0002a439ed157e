namespace Client;

/// <summary>The teams in their order, and the names over the racers.</summary>
public sealed partial class UISubGameBridgeRaceMain
{
    /// <summary>Where the teams stand.</summary>
    public SceneObject tabScrollView;
    public UIBridgeRaceMainUIRankItem itemTemplate;
    public UIBridgeRacePlayerTip playerTipTemplate;

    private readonly List<UIBridgeRaceMainUIRankItem> itemList = [];
    private readonly List<UIBridgeRacePlayerTip> playerTips = [];

    public UIBridgeRacePlayerTip AddPlayerTip(BridgeRacePlayer player)
    {
        var tip = playerTipTemplate.Object.CopyTo(playerTipTemplate.Object.Parent).Get<UIBridgeRacePlayerTip>()!;
        tip.Object.IsActive = true;
        tip.InitData(player);
        playerTips.Add(tip);
        return tip;
    }

    public void RemovePlayerTip(UIBridgeRacePlayerTip tip)
    {
        playerTips.Remove(tip);
        Util.DestroySceneObject(tip);
    }

    private void OnRankUpdate()
    {
        if (subGameMode?.rankList is { } ranks) UIBridgeRaceRankItem.ShowAll(itemList, itemTemplate, tabScrollView, ranks);
    }
}
