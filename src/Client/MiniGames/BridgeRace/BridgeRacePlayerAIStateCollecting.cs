/*
 * Sends the resident from one brick or door to the next, as each arrival chooses a new target.
 * Update ends this as soon as there are enough bricks or the team's bridge is finished, and an
 * arrival on the highest level ends it too.
 */
namespace Client;

/// <summary>Lets a resident in the bridge race collect bricks until they have enough for a bridge.</summary>
public sealed class BridgeRacePlayerAIStateCollecting(BridgeRaceOtherPlayer player) : BridgeRacePlayerAIState(player)
{
    private const int StartPhase = 9;

    public override void OnEnter() => SetTargetForBrick();

    public override void Update()
    {
        // A finished bridge is worth taking even with few bricks. The resident mustn't be on a
        // team bridge already, because BuildingBridge would send them straight back here.
        if (player.GetBrickCount() > BrickTakeCount
            || (CurrentTeamBridge is null && subGame?.GetPlayerLevelTeamBridge(player)?.IsFinished() == true))
            player.AISwitchTo(new BridgeRacePlayerAIStateBuildingBridge(player));
    }

    private void SetTargetForBrick()
    {
        if (subGame is not { } game) return;
        // From a finished bridge, collect on the level above. This is how a resident with few
        // bricks moves up.
        var level = CurrentTeamBridge is { } bridge && bridge.IsFinished()
            ? bridge.levelID + 1
            : CurrentTeamBridge?.levelID ?? game.GetPlayerLevelID(player);
        // Before the race starts, choose a random brick, so that not all residents run to the same one.
        var hasBegun = TimeUtil.GetServerTimeStampToMilliseconds_FromCache() - game.beginDeadlineTime > StartPhase;
        var brick = hasBegun ? game.GetNearestBrick(player, level) : game.GetRandomBrick(level);
        var door = game.GetPlayerNearestDoor(player, level);
        // A brick must be less than half as far away as the door. With the door 10 away, a brick
        // at 4 is chosen, but one at 6 isn't.
        if (brick is not null && (door is null || GetDistanceTo(brick) < GetDistanceTo(door) / 2)) player.SetTarget(brick, OnArrived);
        else if (door is not null) player.SetTarget(door, OnArrived);
        else if (game.GetPlatform(level) is { } platform) player.SetTarget(platform.GetRandomPlatPosition(), OnArrived);
    }

    private float GetDistanceTo(AdvanceComponent target) => Vector3.Distance(target.Transform.Position, player.Transform.Position);

    private void OnArrived(bool wasReached)
    {
        if (subGame?.GetPlayerPlatform(player)?.LevelID == MaxLevelID)
            player.AISwitchTo(new BridgeRacePlayerAIStateArrivedEndPoint(player));
        else SetTargetForBrick();
    }
}
