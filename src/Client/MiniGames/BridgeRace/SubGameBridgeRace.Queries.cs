/*
 * Answers questions about the race by searching the lists of bricks, doors, bridges and platforms,
 * and the players' data. A racer's level isn't stored but derived from their height, and the
 * bridge queries build on it. Searches for objects return null if nothing matches, while the
 * numeric queries fall back to a default level, team or rank.
 */
using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>Finds objects and players in the bridge race, such as the nearest brick or a team's bridge.</summary>
public sealed partial class SubGameBridgeRace
{
    private const float HeightTolerance = 0.2f;
    /// <summary>
    /// Search limits. An object at this distance or farther is never returned.
    /// </summary>
    private const float MaxObjectDistance = 100000;
    private const float MaxBridgeDistance = 1000000;

    public BridgeRaceBrick? GetNearestBrick(BridgeRacePlayer player, int levelID) =>
        FindNearest(GroundBrickList, player, brick => brick.levelID == levelID, MaxObjectDistance);

    public BridgeRaceDoor? GetPlayerNearestDoor(BridgeRacePlayer player, int levelID) =>
        FindNearest(doorList, player, door => door.levelID == levelID, MaxObjectDistance);

    public BridgeRaceBrick? GetRandomBrick(int levelID)
    {
        var bricks = GroundBrickList.FindAll(brick => brick.levelID == levelID);
        // The empty case is handled first, because there would be no element to pick.
        return bricks.Count == 0 ? null : bricks[World.Current.Random.Next(bricks.Count)];
    }

    /// <summary>Returns the level on which a racer stands. For a racer on a bridge, this is the level below.</summary>
    public BridgeRacePlatform? GetPlayerPlatform(BridgeRacePlayer player)
    {
        var height = player.Transform.Position.Y;
        // With platforms at heights 0 and 5, a racer at 4.9 is within the tolerance of the upper
        // one. A racer at 3 matches neither, so the highest level below 3.2 is taken, which is the
        // lower one.
        return allPlatforms.Find(platform => Math.Abs((double)platform.Transform.Position.Y - height) < HeightTolerance)
            ?? allPlatforms.Where(platform => platform.Transform.Position.Y < height + HeightTolerance).MaxBy(platform => platform.LevelID);
    }

    /// <summary>
    /// Falls back to level 1 if the racer is below all platforms.
    /// </summary>
    public int GetPlayerLevelID(BridgeRacePlayer player) => GetPlayerPlatform(player)?.LevelID ?? 1;

    public BridgeRacePlatform? GetPlatform(int levelID) => allPlatforms.Find(platform => platform.LevelID == levelID);

    public BridgeRaceBridge? GetPlayerLevelTeamBridge(BridgeRacePlayer player)
    {
        var (team, level) = (player.GetTeamID(), GetPlayerLevelID(player));
        return allBridges.Find(bridge => bridge.teamID == team && bridge.levelID == level);
    }

    /// <summary>Returns the team's bridge on the racer's level, or the nearest free bridge if the team has none there.</summary>
    public BridgeRaceBridge? GetBridgeForPlayerLevel(BridgeRacePlayer player)
    {
        var level = GetPlayerLevelID(player);
        // The team's own bridge wins even if a free one, with team ID 0, is nearer.
        return GetPlayerLevelTeamBridge(player)
            ?? FindNearest(allBridges, player, bridge => bridge.levelID == level && bridge.teamID == 0, MaxBridgeDistance);
    }

    /// <summary>
    /// Null if the team has no bridge, which GetTeamLevelID turns into level 0.
    /// </summary>
    public BridgeRaceBridge? GetMaxBridgeByTeamID(int teamID) =>
        allBridges.Where(bridge => bridge.teamID == teamID).MaxBy(bridge => bridge.levelID);

    public int GetTeamLevelID(int teamID) => GetMaxBridgeByTeamID(teamID)?.levelID ?? 0;

    /// <summary>
    /// Sorted by ID, so that teammates keep their order in the rankings whatever the order of the
    /// map.
    /// </summary>
    public List<Record> GetPlayerGameDataWithTeamID(int teamID) =>
        [.. playerGameDataMap.Values.Where(record => record.TeamId == teamID).OrderBy(record => record.Id)];

    public Record? GetPlayerGameDataByUid(long uid) => playerGameDataMap.GetValueOrDefault(uid);

    public Record? GetSelfGameData() => GetPlayerGameDataByUid(OwnUid);

    public int GetSelfTeamID() => GetSelfGameData()?.TeamId ?? 0;

    /// <summary>Returns the rank of the player's team, or 0 for spectators.</summary>
    public int GetSelfRank()
    {
        var team = GetSelfTeamID();
        // Also 0 while there is no ranking, or if the team isn't in it.
        return isSpectator ? 0 : rankList?.Find(rank => rank.TeamId == team)?.Rank_ ?? 0;
    }

    private static T? FindNearest<T>(List<T> candidates, BridgeRacePlayer player, Func<T, bool> condition, float maxDistance)
        where T : AdvanceComponent
    {
        var (nearest, shortest, position) = (default(T), maxDistance, player.Transform.Position);
        foreach (var candidate in candidates)
        {
            if (!condition(candidate)) continue;
            var distance = Vector3.Distance(candidate.Transform.Position, position);
            // The strict comparison keeps the earlier candidate if two are equally near.
            if (distance < shortest) (nearest, shortest) = (candidate, distance);
        }
        return nearest;
    }
}
