/*
 * Builds the lobby's usage reports from the current player list and sends them through
 * ReportEvent, which adds the room's ID to each. TrackPointGameStart must run before
 * TrackPointGameResult, because the result includes the start time stored there. All values are
 * sent as text.
 */
namespace Client;

/// <summary>Reports what happens in the lobby and its rounds, for usage statistics.</summary>
public sealed partial class FormTeamDataManager
{
    /// <summary>
    /// Server time in milliseconds. It stays 0 until a game start is tracked and is then kept until
    /// the next start.
    /// </summary>
    private long gameStartTimestamp;

    public enum ResultEnum
    {
        Lost = 0,
        Win = 1,
        Draw = 2,
    }

    /// <summary>
    /// Gives a text such as "5,8". A player without user data counts as 0, so positions match those
    /// in Accounts.
    /// </summary>
    private string Uids => string.Join(",", Players.Select(player => (player.User?.Uid ?? 0).ToString()));

    private string Accounts => string.Join(",", Players.Select(player => player.User?.Account));

    /// <summary>
    /// Empty when there is no lobby data, which keeps that case apart from a lobby with "0"
    /// players.
    /// </summary>
    private string Count => m_HouseGameUpdateData is null ? "" : GetPlayerCount().ToString();

    public void TrackGameReady() => ReportEvent(TrackPointManager.EVENT_GAME_READY, ("player_uids", Uids), ("player_accounts", Accounts));

    public void TrackPointGameStart()
    {
        gameStartTimestamp = TimeUtil.GetServerTimeStampToMilliseconds();
        ReportEvent(TrackPointManager.EVENT_GAME_START, ("player_count", Count), ("player_uids", Uids), ("player_accounts", Accounts));
    }

    /// <param name="rank">The player's rank, or -1 in games without a ranking.</param>
    public void TrackPointGameResult(ResultEnum result, int rank) => ReportEvent(
        TrackPointManager.EVENT_GAME_RESULT,
        ("player_count", Count),
        ("player_uids", Uids),
        ("player_accounts", Accounts),
        ("result", ((int)result).ToString()),
        ("start_time", gameStartTimestamp.ToString()),
        ("result_time", TimeUtil.GetServerTimeStampToMilliseconds().ToString()),
        ("rank", rank == -1 ? "" : rank.ToString()));

    /// <summary>
    /// Accounts are sent as player_user_ids here, not as player_accounts.
    /// </summary>
    public void TranckPointMatchStart() => ReportEvent(
        TrackPointManager.EVENT_GAME_START_MATCHING, ("player_uids", Uids), ("player_user_ids", Accounts),
        ("house_uid", HostAppInfo.Instance.HouseId.ToString()), ("player_count", Count));

    private static void ReportEvent(string eventName, params (string Key, string Value)[] fields)
    {
        var all = new Dictionary<string, string> { ["game_room_id"] = HostAppInfo.Instance.GameRoomId };
        // Assigning by key lets a repeated key replace the earlier value instead of throwing.
        foreach (var (key, value) in fields) all[key] = value;
        TrackPointManager.TrackPoint(eventName, all);
    }
}
