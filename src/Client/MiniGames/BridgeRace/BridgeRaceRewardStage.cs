/*
 * Moves the racers of the three best teams onto the podium, points the camera at it and adds the
 * cash effect. ShowResultDisplay walks through the rank list, ShowTeam finds the racers who are
 * still in the scene, and PlaceOnPodium stops each one and cuts them off from position updates
 * before posing them.
 */
namespace Client;

/// <summary>The podium on which the three best teams celebrate after the bridge race.</summary>
public sealed class BridgeRaceRewardStage : AdvanceComponent
{
    private const int Places = 3;
    private const float SideOffset = 0.4f;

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
        // With fewer than three ranked teams, nobody is placed, but the camera and the effect
        // still follow.
        if (game.rankList is { Count: >= Places } ranks)
            for (var rank = 1; rank <= Places; rank++) ShowTeam(game, ranks[rank - 1].TeamId, rank);
        game.CameraFollow(Transform);
        ResourceManager.Instance.LoadSceneObject(SubGameBridgeRace.Folder + "Cash").ChangeParent(nodeEffects, reset: true);
    }

    /// <summary>Shows the members of a team on the podium. The first one who hasn't left holds the cup.</summary>
    private void ShowTeam(SubGameBridgeRace game, int teamId, int rank)
    {
        // Only a team with exactly two members in the game data is shown. Members without a racer
        // are dropped, and the stage's own cup appears only if nobody is left to hold it.
        if (game.GetPlayerGameDataWithTeamID(teamId) is not [_, _] members) return;
        var racers = members.Select(member => game.GetPlayer(member.Id)).OfType<BridgeRacePlayer>().ToList();
        (rank == 1 ? objCup1 : rank == 2 ? objCup2 : objCup3).IsActive = racers.Count == 0;
        for (var i = 0; i < racers.Count; i++) PlaceOnPodium(racers[i], rank, i);
    }

    private void PlaceOnPodium(BridgeRacePlayer player, int rank, int memberIndex)
    {
        player.SetBrickCount(0);
        // Freezing also keeps later server data from giving the racer their bricks back.
        player.Freeze();
        player.PauseSyncWithServer();
        player.SetHangingPoint((rank == 1 ? nodeRank1 : rank == 2 ? nodeRank2 : nodeRank3).Transform);
        if (rank == 1) player.PlayCelebrateAnimation(memberIndex + 1);
        // The position is relative to the hanging point, so that has to be set first. The two
        // racers stand at -0.4 and 0.4.
        player.ForceSetPosition(new Vector3(memberIndex == 0 ? -SideOffset : SideOffset, 0, 0));
        player.LookUpAtCamera();
        player.AddCupInHand(memberIndex == 0 ? rank : 0);
        player.SetNameTipOffsetY(memberIndex == 0 ? 0 : 0.5f);
    }
}
