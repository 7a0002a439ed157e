using System.Numerics;
using Client;
using Client.Tests;
using Phase = DefProto.BridgeRace.Types.Phase;

namespace Benchmarks;

/// <summary>A simulated new player in the bridge race, where teams collect bricks and build stairs with them.</summary>
internal sealed class BridgeRaceNewcomer : ClientNewcomer
{
    private readonly Dictionary<int, double> bridged = [];
    private bool isBuilding;
    private int wanted;
    private double ended;

    public BridgeRaceNewcomer(ParkPlayer player, int seed) : base(player, seed)
    {
        Pause = Between(2, 6);
        wanted = Random.Next(8, 25);
    }

    private static SubGameBridgeRace Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>()!;

    private BridgeRacePlayer Self => Game.GetPlayer(Player.Uid)!;

    protected override bool HasBegun => Game.GameActing;

    protected override bool IsOver => Game.Phase == Phase.Settle;

    protected override void Look()
    {
        foreach (var team in Enumerable.Range(1, 4))
            if (Game.GetMaxBridgeByTeamID(team) is { levelID: 2 } bridge && bridge.IsFinished()) bridged.TryAdd(team, Time);
        if (ended == 0 && bridged.Count > 0) ended = Time;
    }

    protected override void Act()
    {
        Pause = Between(0.1, 0.3);
        var (own, carried) = (Self, Self.GetBrickCount());
        var at = own.Transform.Position;
        if (carried == 0) isBuilding = false;
        if (carried >= wanted) (isBuilding, wanted) = (true, Random.Next(8, 25));
        var bridge = Game.GetBridgeForPlayerLevel(own);
        var isOn = own.GetCurBridge() is { } under && under.CanGetOn(own);
        if (bridge?.IsFinished() == true || isOn && own.GetCurBridge()!.IsFinished())
            (isBuilding, bridge) = (true, isOn ? own.GetCurBridge() : bridge);
        var goal = isBuilding && bridge is not null ? GoTo(bridge, at) : isBuilding ? Game.GetPlatform(3)!.Transform.Position
            : Game.GetNearestBrick(own, Game.GetPlayerLevelID(own))?.Transform.Position ?? at;
        // Walk back down the stairs before collecting more bricks.
        if (!isBuilding && isOn) goal = at - new Vector3(0, 0, 3);
        var way = new Vector2(goal.X - at.X, goal.Z - at.Z);
        Game.mainUI!.MoveInput(way.LengthSquared() > 0.01f ? Vector2.Normalize(way) : default);
    }

    protected override RoundResult Sum()
    {
        var team = Game.GetSelfTeamID();
        return new RoundResult(Game.rankList![0].TeamId == team, Time,
            ("first stairs to the end done after", ended), ("own stairs done after", bridged.GetValueOrDefault(team, Time)),
            ("place", Game.GetSelfRank()), ("level of the player at the end", Game.GetPlayerLevelID(Self)));
    }

    /// <summary>Returns the next point to walk to: first the middle of the lowest step, then straight up the stairs.</summary>
    private static Vector3 GoTo(BridgeRaceBridge bridge, Vector3 at)
    {
        var foot = bridge.Transform.Position;
        return MathF.Abs(foot.X - at.X) > 0.5f && at.Z < foot.Z ? foot - new Vector3(0, 0, 1) : new Vector3(foot.X, 0, at.Z + 3);
    }
}
