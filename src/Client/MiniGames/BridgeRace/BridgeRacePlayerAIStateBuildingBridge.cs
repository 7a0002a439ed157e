namespace Client;

/// <summary>Goes to the team's bridge, and up as far as the bricks reach.</summary>
public sealed class BridgeRacePlayerAIStateBuildingBridge(BridgeRaceOtherPlayer player) : BridgeRacePlayerAIState(player)
{
    private BridgeRaceBridge? targetBridge;
    private bool isOnBridge;

    public override void OnEnter() => FindTarget();

    public override void Update()
    {
        if (isOnBridge)
        {
            if (targetBridge?.IsFinished() == true || player.GetBrickCount() == 0) player.AISwitchTo(new BridgeRacePlayerAIStateCollecting(player));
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

    private bool HasNoTarget => player.GetTargetType() == BridgeRaceOtherPlayer.TargetType.None;

    private void FindTarget()
    {
        if (OwnBridge is not null) BuildAndPassBridge();
        else GoToBridge();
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
