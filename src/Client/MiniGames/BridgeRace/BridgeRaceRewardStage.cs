namespace Client;

/// <summary>The podium on which the three best teams celebrate after the bridge race.</summary>
public sealed class BridgeRaceRewardStage : AdvanceComponent
{
    private const int Places = 3;
    private const float Aside = 0.4f;

    public SceneObject nodeRank1;
    public SceneObject nodeRank2;
    public SceneObject nodeRank3;
    public SceneObject objCup1;
    public SceneObject objCup2;
    public SceneObject objCup3;
    public SceneObject nodeEffects;

    private static SubGameBridgeRace? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>();

    public void ShowResultDisplay()
    {
        if (Game is not { } game) return;
        if (game.rankList is { Count: >= Places } ranks)
            for (var place = 1; place <= Places; place++) ShowTeam(game, ranks[place - 1].TeamId, place);
        game.CameraFollow(Transform);
        ResourceManager.Instance.LoadSceneObject(SubGameBridgeRace.Folder + "Cash").ChangeParent(nodeEffects, reset: true);
    }

    /// <summary>Shows the members of a team on the podium. The first one who hasn't left holds the cup.</summary>
    private void ShowTeam(SubGameBridgeRace game, int team, int place)
    {
        if (game.GetPlayerGameDataWithTeamID(team) is not [_, _] mates) return;
        var there = mates.Select(mate => game.GetPlayer(mate.Id)).OfType<BridgeRacePlayer>().ToList();
        (place == 1 ? objCup1 : place == 2 ? objCup2 : objCup3).IsActive = there.Count == 0;
        for (var i = 0; i < there.Count; i++) PutOnPlace(there[i], place, i);
    }

    private void PutOnPlace(BridgeRacePlayer player, int place, int index)
    {
        player.SetBrickCount(0);
        player.Freeze();
        player.PauseSyncWithServer();
        player.SetHangingPoint((place == 1 ? nodeRank1 : place == 2 ? nodeRank2 : nodeRank3).Transform);
        if (place == 1) player.PlayCelebrateAnimation(index + 1);
        player.ForceSetPosition(new Vector3(index == 0 ? -Aside : Aside, 0, 0));
        player.LaughAtCamera();
        player.AddCupInHand(index == 0 ? place : 0);
        player.SetNameTipOffsetY(index == 0 ? 0 : 0.5f);
    }
}
