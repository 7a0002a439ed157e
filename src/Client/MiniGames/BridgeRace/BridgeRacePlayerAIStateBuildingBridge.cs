namespace Client;

/// <summary>Goes to the team's bridge, and up as far as the bricks reach.</summary>
public sealed class BridgeRacePlayerAIStateBuildingBridge(BridgeRaceOtherPlayer player) : BridgeRacePlayerAIState(player)
{
    private BridgeRaceBridge? targetBridge;
    private bool isOnBridge;
    private bool isPassing;

    private bool HasNoTarget => player.GetTargetType() == BridgeRaceOtherPlayer.TargetType.None;

    public override void OnEnter() => FindTarget();

    public override void Update()
    {
        if (OwnBridge is { } done && done.IsFinished())
        {
            Pass(done);
        }
        else if (isPassing)
        {
            isPassing = isOnBridge = false;
            GoToBridge();
        }
        else if (isOnBridge)
        {
            if (player.GetBrickCount() == 0) player.AISwitchTo(new BridgeRacePlayerAIStateCollecting(player));
            else if (HasNoTarget) FindTarget();
        }
        else if (targetBridge?.CanGetOn(player) == false)
        {
            GoToBridge();
        }
        else if (subGame?.GetPlayerLevelTeamBridge(player) is { } own && own != targetBridge)
        {
            targetBridge = own;
            player.SetTarget(own.Transform, null);
        }
        else if (OwnBridge is not null)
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
        if (OwnBridge is not null) BuildAndPassBridge();
        else GoToBridge();
    }

    /// <summary>Goes up to the next level: with enough bricks to its bridge, else for more.</summary>
    private void Pass(BridgeRaceBridge bridge)
    {
        if (player.GetBrickCount() <= BrickTakeCount || subGame?.GetPlatform(bridge.levelID + 1) is not { } platform)
        {
            player.AISwitchTo(new BridgeRacePlayerAIStateCollecting(player));
            return;
        }
        if (isPassing && !HasNoTarget) return;
        isPassing = true;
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
        targetBridge = player.GetCurBridge();
        player.SetTarget(targetBridge!.nodeFront.Transform, null);
    }
}
