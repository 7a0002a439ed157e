/*
 * Leads the resident to a bridge, across it while they have bricks, and on to the next level once
 * it is finished. Update checks the cases in a fixed order: a finished bridge comes first, because
 * it overrides any building that is still under way. The state ends in Collecting when bricks run
 * short, or in ArrivedEndPoint when the level has no bridge to go to.
 */
namespace Client;

/// <summary>Sends a resident in the bridge race to their team's bridge to lay bricks.</summary>
public sealed class BridgeRacePlayerAIStateBuildingBridge(BridgeRaceOtherPlayer player) : BridgeRacePlayerAIState(player)
{
    private BridgeRaceBridge? targetBridge;
    private bool isOnBridge;
    private bool isGoingToNextLevel;

    private bool HasNoTarget => player.GetTargetType() == BridgeRaceOtherPlayer.TargetType.None;

    public override void OnEnter() => FindTarget();

    public override void Update()
    {
        if (CurrentTeamBridge is { } done && done.IsFinished())
        {
            Pass(done);
        }
        else if (isGoingToNextLevel)
        {
            // The resident has left the finished bridge, so forget it and look for a bridge from
            // their present level.
            isGoingToNextLevel = isOnBridge = false;
            GoToBridge();
        }
        else if (isOnBridge)
        {
            if (player.GetBrickCount() == 0) player.AISwitchTo(new BridgeRacePlayerAIStateCollecting(player));
            else if (HasNoTarget) FindTarget();
        }
        else if (targetBridge?.CanGetOn(player) == false)
        {
            // The chosen bridge no longer admits the resident, so choose again.
            GoToBridge();
        }
        else if (subGame?.GetPlayerLevelTeamBridge(player) is { } own && own != targetBridge)
        {
            targetBridge = own;
            player.SetTarget(own.Transform, null);
        }
        else if (CurrentTeamBridge is not null)
        {
            BuildAndPassBridge();
        }
        else if (HasNoTarget)
        {
            FindTarget();
        }
    }

    private void FindTarget()
    {
        if (CurrentTeamBridge is not null) BuildAndPassBridge();
        else GoToBridge();
    }

    /// <summary>Sends the resident over a finished bridge to the next level, or back to collect bricks if they have too few.</summary>
    private void Pass(BridgeRaceBridge finishedBridge)
    {
        // With 31 bricks the resident goes on to the next platform, but with 30 they collect
        // first. They also collect if there is no higher platform.
        if (player.GetBrickCount() <= BrickTakeCount || subGame?.GetPlatform(finishedBridge.levelID + 1) is not { } platform)
        {
            player.AISwitchTo(new BridgeRacePlayerAIStateCollecting(player));
            return;
        }
        // Keep the random point while walking to it. Otherwise, each update would choose another
        // one.
        if (isGoingToNextLevel && !HasNoTarget) return;
        isGoingToNextLevel = true;
        player.SetTarget(platform.GetRandomPlatPosition(), null);
    }

    private void GoToBridge()
    {
        targetBridge = subGame?.GetBridgeForPlayerLevel(player);
        if (targetBridge is null) player.AISwitchTo(new BridgeRacePlayerAIStateArrivedEndPoint(player));
        else player.SetTarget(targetBridge.Transform, null);
    }

    private void BuildAndPassBridge()
    {
        isOnBridge = true;
        // Callers must have checked that CurrentTeamBridge isn't null, which also means that
        // GetCurBridge returns a bridge here.
        targetBridge = player.GetCurBridge();
        player.SetTarget(targetBridge!.nodeFront.Transform, null);
    }
}
