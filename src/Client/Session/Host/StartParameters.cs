/*
 * Holds the values that the game is started with, each with a default that applies when nothing
 * else is given. The record can't be changed after it is created, so WithValuesFrom lays a JSON
 * object over it by returning a changed copy, and several sources can be applied one after
 * another, with the later ones winning. HostAppInfo.InitAccountInfo copies many of the values
 * once, while PlatformCompatManager reads the server addresses and the startup type from here on
 * each call.
 */
using System.Text.Json;

namespace Client;

/// <summary>The parameters with which the game is started, such as the player's account and the first scene.</summary>
public sealed record StartParameters
{
    public string account { get; init; } = "";
    public string token { get; init; } = "";
    public string nick_name { get; init; } = "";
    public string familyId { get; init; } = "";

    /// <summary>1 for players, 2 for business customers, 3 for demonstrations.</summary>
    public int clientType { get; init; } = 1;

    public string biz { get; init; } = "fennik";
    public int sourceScene { get; init; }
    public string imRoomId { get; init; } = "";
    public string pubRoomId { get; init; } = "";
    public string sourceType { get; init; } = "";
    public string sourceID { get; init; } = "";
    /// <summary>
    /// HostAppInfo replaces an empty text with "{}", so its own copy isn't empty.
    /// </summary>
    public string comParam { get; init; } = "{}";

    /// <summary>The ID of the first scene, or -1 to let the server choose.</summary>
    public int sceneType { get; init; } = -1;

    /// <summary>
    /// Only a value above 0 replaces the default ID in HostAppInfo, so 0 means that none was given.
    /// </summary>
    public int rtcAppId { get; init; }

    /// <summary>The address of the game server, or empty for the built-in one.</summary>
    public string hostUrl { get; init; } = "";

    public string hostPort { get; init; } = "";
    public string gmPort { get; init; } = "";
    public string httpPort { get; init; } = "";
    public string hostBaseUrlC { get; init; } = "";
    public string hostBaseUrlB { get; init; } = "";
    public string unionId { get; init; } = "";
    /// <summary>
    /// This also becomes the room ID in HostAppInfo, unless sourceType is "channel_10", in which
    /// case pubRoomId is used.
    /// </summary>
    public string gameRoomId { get; init; } = "";
    /// <summary>
    /// GameRoom turns on the exchange of messages in GameRoomManager, and makes GameService refresh
    /// money over the route for users instead of the one for rooms.
    /// </summary>
    public StartupType startupType { get; init; }
    public long initGameId { get; init; } = 1;
    public string serverId { get; init; } = "";
    public string communityId { get; init; } = "";
    public string fk_sceneType { get; init; } = "";

    /// <summary>Whether to connect to the servers for testing.</summary>
    public bool debugServices { get; init; }

    /// <summary>
    /// Returns a copy of the parameters with the values from a JSON object. Missing or invalid values don't change anything.
    /// </summary>
    public StartParameters WithValuesFrom(JsonElement json)
    {
        // The kind is checked first because TryGetProperty throws on anything but an object. Keys
        // are case-sensitive and may differ from the property names: RTC_APPID sets rtcAppId, for
        // example.
        return json.ValueKind != JsonValueKind.Object ? this : this with
        {
            account = Text("account", account),
            token = Text("token", token),
            nick_name = Text("nick_name", nick_name),
            familyId = Text("familyId", familyId),
            clientType = Number("clientTpye", clientType),
            biz = Text("biz", biz),
            sourceScene = Number("sourceScene", sourceScene),
            imRoomId = Text("imRoomId", imRoomId),
            pubRoomId = Text("pubRoomId", pubRoomId),
            sourceType = Text("sourceType", sourceType),
            sourceID = Text("sourceID", sourceID),
            comParam = Text("ComParam", comParam),
            sceneType = Number("sceneType", sceneType),
            rtcAppId = Number("RTC_APPID", rtcAppId),
            debugServices = Find("debugServices") is { ValueKind: JsonValueKind.True or JsonValueKind.False } flag
                ? flag.GetBoolean()
                : debugServices,
            hostUrl = Text("hostUrl", hostUrl),
            hostPort = Text("hostPort", hostPort),
            gmPort = Text("gmPort", gmPort),
            httpPort = Text("http_port", httpPort),
            hostBaseUrlC = Text("hostBaseUrl_C", hostBaseUrlC),
            hostBaseUrlB = Text("hostBaseUrl_B", hostBaseUrlB),
            unionId = Text("unionId", unionId),
            gameRoomId = Text("gameRoomId", gameRoomId),
            startupType = (StartupType)Number("startupType", (int)startupType),
            initGameId = Find("initGameId") is { ValueKind: JsonValueKind.Number } id && id.TryGetInt64(out var game) ? game : initGameId,
            serverId = Text("serverId", serverId),
            communityId = Text("communityId", communityId),
            fk_sceneType = Text("fk_sceneType", fk_sceneType),
        };

        // If a key occurs twice in the object, the last one counts.
        JsonElement? Find(string key) => json.TryGetProperty(key, out var value) ? value : null;

        // An empty text is a valid value and replaces the default, while a JSON null or a number
        // doesn't.
        string Text(string key, string defaultValue) =>
            Find(key) is { ValueKind: JsonValueKind.String } value ? value.GetString()! : defaultValue;

        // The value must be a JSON number that fits into an int. With a default of 1, the number 2
        // gives 2, but "2" in quotes, 2.5 and 3000000000 all give 1.
        int Number(string key, int defaultValue) =>
            Find(key) is { ValueKind: JsonValueKind.Number } value && value.TryGetInt32(out var number) ? number : defaultValue;
    }
}
