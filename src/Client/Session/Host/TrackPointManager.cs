/*
 * Collects the values of a report, adds common ones and passes the result to
 * PlatformCompatManager, which hands it to the host app in the background. Normal reports take a
 * detour over the main thread, where the game's state can be read, so they are sent only once the
 * worker there runs. TrackBeforeLogin skips that detour and does its work on the calling thread.
 */
namespace Client;

/// <summary>Reports what players do, and which errors occur.</summary>
public static partial class TrackPointManager
{
    /// <summary>Sends a report. Common values, such as the player's uid, are added. Any thread may call this.</summary>
    public static void TrackPoint(string eventName, params ReadOnlySpan<(string Key, object? Value)> fields)
    {
        // The values become texts right here, so the report shows them as they were at the time of
        // the call. A span also couldn't be captured by the action that runs later.
        var map = new Dictionary<string, string>(fields.Length);
        // If a key is given twice, the last value wins.
        foreach (var (key, value) in fields) map[key] = value?.ToString() ?? "";
        TrackPoint(eventName, map);
    }

    /// <param name="fields">The report's values. They must not change afterwards.</param>
    public static void TrackPoint(string eventName, Dictionary<string, string> fields)
    {
        PlatformCompatManager.Instance.mainThreadWorker.RunOnMainThread(() =>
        {
            // Common values overwrite fields of the same name from the caller, except for
            // scene_info.
            AddCommonValues(fields);
            PlatformCompatManager.Instance.TrackPoint(eventName, fields);
        });
    }

    public static void ReportInfoMsg(string infoType, string msg) =>
        TrackPoint(EVENT_LOG_INFO, ("info_type", infoType), ("msg", msg));

    /// <summary>Sends a report before the player has entered the game, when only a few common values are known.</summary>
    public static void TrackBeforeLogin(string eventName, Dictionary<string, string>? map = null)
    {
        // A dictionary from the caller is filled in place, not copied.
        var fields = map ?? [];
        fields["ob_version"] = Global.VERSION.ToString();
        if (!HostAppInfo.CheckNull()) AddHostAppValues(fields);
        PlatformCompatManager.Instance.TrackPoint(eventName, fields);
    }

    private static void AddCommonValues(Dictionary<string, string> fields)
    {
        // Reports can be sent before the game's managers exist, so each one is checked before it
        // is read. Without a DataManager, the uid is "0".
        fields["uid"] = DataManager.CheckNull() ? "0" : DataManager.Instance.uid.ToString();
        fields["ob_group"] = GameManager.ABGroupInfo ?? "";
        fields["ob_version"] = Global.VERSION.ToString();
        if (!GameManager.CheckNull() && GameManager.Instance.selfPlayer is { playerData: { } self })
            fields["self_pos"] = $"{self.position.X:F2},{self.position.Y:F2},{self.position.Z:F2}";
        if (!HostAppInfo.CheckNull())
        {
            AddHostAppValues(fields);
            fields["in_voice_room"] = HostAppInfo.Instance.IsInVoiceRoom ? "1" : "0";
            if (SubGameManager.RealGameType == SubGameType.Billiard && !FormTeamDataManager.CheckNull()
                && FormTeamDataManager.Instance.GetHouseGameData()?.GameData is { } game)
                fields["game_sub_mode"] = ((int)game.ModeType).ToString();
        }
        // TryAdd keeps a scene_info that the caller has already set.
        if (!SceneMan.CheckNull()) fields.TryAdd("scene_info", SceneMan.SceneChangeProgress);
    }

    private static void AddHostAppValues(Dictionary<string, string> fields)
    {
        fields["source_type"] = HostAppInfo.Instance.sourceType;
        fields["game_type_id"] = SubGameManager.RealGameID.ToString();
        // This is 3 in a qualifying game, whatever mode the room has.
        fields["game_room_mode"] = HostAppInfo.Instance.GameRoomIsRankMode.ToString();
    }
}
