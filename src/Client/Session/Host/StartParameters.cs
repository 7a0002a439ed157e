namespace Client;

/// <summary>What whoever opens the game says about the player and about what to open.</summary>
public sealed record StartParameters
{
    public string account { get; init; } = "";
    public string token { get; init; } = "";
    public string nick_name { get; init; } = "";
    public string familyId { get; init; } = "";

    /// <summary>1 for players, 2 for business customers, 3 for a demonstration.</summary>
    public int clientType { get; init; } = 1;

    public string biz { get; init; } = "fennik";
    public int sourceScene { get; init; }
    public string imRoomId { get; init; } = "";
    public string pubRoomId { get; init; } = "";
    public string sourceType { get; init; } = "";
    public string sourceID { get; init; } = "";
    public string comParam { get; init; } = "{}";

    /// <summary>The row of the first scene; -1 for the server's choice.</summary>
    public int sceneType { get; init; } = -1;

    public int rtcAppId { get; init; }

    /// <summary>The game server; none for the built-in one.</summary>
    public string hostUrl { get; init; } = "";

    public string hostPort { get; init; } = "";
    public string gmPort { get; init; } = "";
    public string httpPort { get; init; } = "";
    public string hostBaseUrlC { get; init; } = "";
    public string hostBaseUrlB { get; init; } = "";
    public string unionId { get; init; } = "";
    public string gameRoomId { get; init; } = "";
    public StartupType startupType { get; init; }
    public long initGameId { get; init; } = 1;
    public string serverId { get; init; } = "";
    public string communityId { get; init; } = "";
    public string fk_sceneType { get; init; } = "";
}
