using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>Finds objects and players in the bridge race, such as the nearest brick or a team's bridge.</summary>
public sealed partial class SubGameBridgeRace
{
    private const float SameHeight = 0.2f;
    private const float FarthestThing = 100000;
    private const float FarthestBridge = 1000000;

    public BridgeRaceBrick? GetNearestBrick(BridgeRacePlayer player, int levelID) =>
        FindNearest(GroundBrickList, player, brick => brick.levelID == levelID, FarthestThing);

    public BridgeRaceDoor? GetPlayerNearestDoor(BridgeRacePlayer player, int levelID) =>
        FindNearest(doorList, player, door => door.levelID == levelID, FarthestThing);

    public BridgeRaceBrick? GetRandomBrick(int levelID)
    {
        var bricks = GroundBrickList.FindAll(brick => brick.levelID == levelID);
        return bricks.Count == 0 ? null : bricks[World.Current.Random.Next(bricks.Count)];
    }

    /// <summary>Returns the level on which a racer stands. For a racer on a bridge, this is the level below.</summary>
    public BridgeRacePlatform? GetPlayerPlatform(BridgeRacePlayer player)
    {
        var height = player.Transform.Position.Y;
        return allPlatforms.Find(platform => Math.Abs((double)platform.Transform.Position.Y - height) < SameHeight)
            ?? allPlatforms.Where(platform => platform.Transform.Position.Y < height + SameHeight).MaxBy(platform => platform.LevelID);
    }

    public int GetPlayerLevelID(BridgeRacePlayer player) => GetPlayerPlatform(player)?.LevelID ?? 1;

    public BridgeRacePlatform? GetPlatform(int levelID) => allPlatforms.Find(platform => platform.LevelID == levelID);

    public BridgeRaceBridge? GetPlayerLevelTeamBridge(BridgeRacePlayer player)
    {
        var (team, level) = (player.GetTeamID(), GetPlayerLevelID(player));
        return allBridges.Find(bridge => bridge.teamID == team && bridge.levelID == level);
    }

    /// <summary>
    /// Returns the bridge of the racer's team on their level. If the team has none there, returns the nearest free bridge.
    /// </summary>
    public BridgeRaceBridge? GetBridgeForPlayerLevel(BridgeRacePlayer player)
    {
        var level = GetPlayerLevelID(player);
        return GetPlayerLevelTeamBridge(player)
            ?? FindNearest(allBridges, player, bridge => bridge.levelID == level && bridge.teamID == 0, FarthestBridge);
    }

    public BridgeRaceBridge? GetMaxBridgeByTeamID(int teamID) =>
        allBridges.Where(bridge => bridge.teamID == teamID).MaxBy(bridge => bridge.levelID);

    public int GetTeamLevelID(int teamID) => GetMaxBridgeByTeamID(teamID)?.levelID ?? 0;

    public List<Record> GetPlayerGameDataWithTeamID(int teamID) =>
        [.. playerGameDataMap.Values.Where(record => record.TeamId == teamID).OrderBy(record => record.Id)];

    public Record? GetPlayerGameDataByUid(long uid) => playerGameDataMap.GetValueOrDefault(uid);

    public Record? GetSelfGameData() => GetPlayerGameDataByUid(OwnUid);

    public int GetSelfTeamID() => GetSelfGameData()?.TeamId ?? 0;

    /// <summary>Returns the rank of the player's team, or 0 for spectators.</summary>
    public int GetSelfRank()
    {
        var team = GetSelfTeamID();
        return isSpectator ? 0 : rankList?.Find(rank => rank.TeamId == team)?.Rank_ ?? 0;
    }

    private static T? FindNearest<T>(List<T> things, BridgeRacePlayer player, Func<T, bool> condition, float farthest)
        where T : AdvanceComponent
    {
        var (nearest, shortest, place) = (default(T), farthest, player.Transform.Position);
        foreach (var thing in things)
        {
            if (!condition(thing)) continue;
            var distance = Vector3.Distance(thing.Transform.Position, place);
            if (distance < shortest) (nearest, shortest) = (thing, distance);
        }
        return nearest;
    }
}
