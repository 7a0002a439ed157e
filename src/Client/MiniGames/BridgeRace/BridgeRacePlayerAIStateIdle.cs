namespace Client;

/// <summary>Decides what to begin with.</summary>
public sealed class BridgeRacePlayerAIStateIdle(BridgeRaceOtherPlayer player) : BridgeRacePlayerAIState(player)
{
    public override void Update()
    {
        var canGoOn = player.GetCurBridge() is { } bridge && bridge.CanGetOn(player) && (bridge.IsFinished() || player.GetBrickCount() > 0);
        if (canGoOn || player.GetBrickCount() > BrickTakeCount) player.AISwitchTo(new BridgeRacePlayerAIStateBuildingBridge(player));
        else player.AISwitchTo(new BridgeRacePlayerAIStateCollecting(player));
    }
}
