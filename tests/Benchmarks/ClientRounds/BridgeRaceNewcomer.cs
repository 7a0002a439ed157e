/*
 * Plays the bridge race through the real client's game state, and steers only by the move input of
 * the main window. TakeNextAction switches between collecting bricks and building stairs, picks a
 * goal for the current state and walks towards it. RecordProgress notes when teams finish their
 * stairs, and CreateResult reports those times with the final place.
 */
using System.Numerics;
using Client;
using Client.Tests;
using Phase = DefProto.BridgeRace.Types.Phase;

namespace Benchmarks;

/// <summary>A simulated new player in the bridge race, where teams collect bricks and build stairs with them.</summary>
internal sealed class BridgeRaceNewcomer : ClientNewcomer
{
    private readonly Dictionary<int, double> stairsFinishedAt = [];
    private bool isBuilding;
    private int bricksToCollect;
    private double firstStairsFinishedAt;

    public BridgeRaceNewcomer(ParkPlayer player, int seed) : base(player, seed)
    {
        SecondsUntilAction = GetRandomNumber(2, 6);
        // The upper bound is exclusive, so the target is 8 to 24 bricks.
        bricksToCollect = Random.Next(8, 25);
    }

    private static SubGameBridgeRace Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>()!;

    private BridgeRacePlayer Self => Game.GetPlayer(Player.Uid)!;

    protected override bool HasRoundStarted => Game.GameActing;

    protected override bool IsRoundOver => Game.Phase == Phase.Settle;

    protected override void RecordProgress()
    {
        // TryAdd keeps the first time for each team, although the condition stays true afterwards.
        foreach (var team in Enumerable.Range(1, 4))
            if (Game.GetMaxBridgeByTeamID(team) is { levelID: 2 } bridge && bridge.IsFinished()) stairsFinishedAt.TryAdd(team, Time);
        if (firstStairsFinishedAt == 0 && stairsFinishedAt.Count > 0) firstStairsFinishedAt = Time;
    }

    protected override void TakeNextAction()
    {
        SecondsUntilAction = GetRandomNumber(0.1, 0.3);
        var (own, carried) = (Self, Self.GetBrickCount());
        var position = own.Transform.Position;
        // Building starts at the target and lasts until no brick is left. With a target of 12, the
        // player goes on building with 11 bricks or with 1, and collects again at 0.
        if (carried == 0) isBuilding = false;
        if (carried >= bricksToCollect) (isBuilding, bricksToCollect) = (true, Random.Next(8, 25));
        var bridge = Game.GetBridgeForPlayerLevel(own);
        var isOn = own.GetCurBridge() is { } under && under.CanGetOn(own);
        // Finished stairs need no more bricks, so the player climbs them even with none, which
        // overrides the lines above. Stairs under the player's feet take precedence.
        if (bridge?.IsFinished() == true || isOn && own.GetCurBridge()!.IsFinished())
            (isBuilding, bridge) = (true, isOn ? own.GetCurBridge() : bridge);
        // Builders without a bridge head for platform 3. Collectors who find no brick stay where
        // they are.
        var goal = isBuilding && bridge is not null ? GetNextPointOnStairs(bridge, position) : isBuilding
            ? Game.GetPlatform(3)!.Transform.Position
            : Game.GetNearestBrick(own, Game.GetPlayerLevelID(own))?.Transform.Position ?? position;
        // Walk back down the stairs before collecting more bricks.
        if (!isBuilding && isOn) goal = position - new Vector3(0, 0, 3);
        var direction = new Vector2(goal.X - position.X, goal.Z - position.Z);
        // Within 0.1 units of the goal the input is zero. This also avoids normalizing a zero
        // vector, which would give NaN.
        Game.mainUI!.MoveInput(direction.LengthSquared() > 0.01f ? Vector2.Normalize(direction) : default);
    }

    protected override RoundResult CreateResult()
    {
        var team = Game.GetSelfTeamID();
        // A team that didn't finish its stairs gets the time at the end of the round.
        return new RoundResult(Game.rankList![0].TeamId == team, Time,
            ("first stairs to the end done after", firstStairsFinishedAt),
            ("own stairs done after", stairsFinishedAt.GetValueOrDefault(team, Time)),
            ("place", Game.GetSelfRank()), ("level of the player at the end", Game.GetPlayerLevelID(Self)));
    }

    /// <summary>Returns the next point to walk to, first towards the stairs and then up.</summary>
    private static Vector3 GetNextPointOnStairs(BridgeRaceBridge bridge, Vector3 position)
    {
        var lowestStep = bridge.Transform.Position;
        // With the lowest step at X 10, Z 20, a player at X 4, Z 15 first heads for X 10, Z 19, in
        // front of the stairs. Once X is within 0.5, the goal stays 3 units ahead of the player
        // along Z.
        return MathF.Abs(lowestStep.X - position.X) > 0.5f && position.Z < lowestStep.Z
            ? lowestStep - new Vector3(0, 0, 1) : new Vector3(lowestStep.X, 0, position.Z + 3);
    }
}
