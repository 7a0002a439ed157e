/*
 * Hands over in its first update: to BuildingBridge if the resident has more than 30 bricks or can
 * go on across the bridge under them, and otherwise to Collecting.
 */
namespace Client;

/// <summary>Decides what a resident in the bridge race does first.</summary>
public sealed class BridgeRacePlayerAIStateIdle(BridgeRaceOtherPlayer player) : BridgeRacePlayerAIState(player)
{
    public override void Update()
    {
        var canGoOn = player.GetCurBridge() is { } bridge && bridge.CanGetOn(player) && (bridge.IsFinished() || player.GetBrickCount() > 0);
        if (canGoOn || player.GetBrickCount() > BrickTakeCount) player.AISwitchTo(new BridgeRacePlayerAIStateBuildingBridge(player));
        else player.AISwitchTo(new BridgeRacePlayerAIStateCollecting(player));
    }
}
