namespace Client;

/// <summary>The player's data from the program around the game, and the state of the mini-game's room.</summary>
public sealed class HostAppInfo : Singleton<HostAppInfo>, IOnClear
{
    private const int DefaultRtcAppId = 1400000000;

    private bool hasInit;

    public string account = "";
    public string token = "";
    public string nick_name = "";
    public string familyID = "";
    public string client_type = "";
    public string biz = "";
    public int sourceScene;
    public string imRoomId = "";
    public string pubRoomId = "";
    public string sourceType = "";
    public string sourceID = "";
    public string comParam = "{}";
    public int initSceneType = -1;
    public int rtcAppid = DefaultRtcAppId;
    public string httpPortForDebug = "";
    public string hostBaseUrlC = "";
    public string hostBaseUrlB = "";
    public string unionId = "";
    public string familyTeamId = "";
    public string serverId = "";
    public string communityId = "";
    public string fk_sceneType = "";

    public override bool HandleBySelf => true;

    /// <summary>1 for normal games, 2 for games with matchmaking, 3 for ranked games.</summary>
    public int GameRoomMode { get; set; } = 1;

    public StartupType CurrentStartupType { get; set; }

    public long GameId { get; set; } = 1;

    public string GameRoomId { get; set; } = "";

    public long HouseId { get; set; }

    public bool IsInVoiceRoom { get; set; }

    /// <summary>
    /// Whether the microphone was on when the player left the park for a mini-game. It is switched on again when they return.
    /// </summary>
    public bool WasMicOn { get; set; }

    /// <summary>Whether the player has seen how to use the microphone, so that the hint isn't repeated after each game.</summary>
    public bool HasSeenMicHint { get; set; }

    public int GameRoomIsRankMode => SubGameManager.RealGameType == SubGameType.Qualifying ? 3 : GameRoomMode;

    public void InitAccountInfo()
    {
        if (hasInit) return;
        hasInit = true;
        var start = ClientSettings.Current.HostApp.Start;
        account = start.account;
        token = start.token;
        nick_name = start.nick_name;
        familyID = start.familyId;
        unionId = start.unionId;
        serverId = start.serverId;
        communityId = start.communityId;
        client_type = start.clientType switch { 1 => "c", 2 => "b", 3 => "demo", _ => "" };
        biz = start.biz;
        sourceType = start.sourceType;
        sourceID = start.sourceID;
        GameId = start.initGameId;
        familyTeamId = start.gameRoomId;
        CurrentStartupType = start.startupType;
        imRoomId = start.imRoomId;
        sourceScene = start.sourceScene;
        pubRoomId = start.pubRoomId;
        comParam = start.comParam.Length == 0 ? "{}" : start.comParam;
        httpPortForDebug = start.httpPort;
        hostBaseUrlC = start.hostBaseUrlC;
        hostBaseUrlB = start.hostBaseUrlB;
        initSceneType = start.sceneType;
        fk_sceneType = start.fk_sceneType;
        if (start.rtcAppId > 0) rtcAppid = start.rtcAppId;
        GameRoomId = sourceType == "channel_10" ? pubRoomId : familyTeamId;
        SubGameStateManager.Instance.Init();
    }

    public void ChangeGameRoomMode(int gameRoomMode)
    {
        if (gameRoomMode == GameRoomMode) return;
        GameRoomMode = gameRoomMode;
        GameService.Instance.ChangeMatchMode(gameRoomMode);
    }

    /// <summary>Switches to another mini-game, and returns to the start scene to load it.</summary>
    public void ChangeSubGame(long gameId)
    {
        GameId = gameId;
        SubGameStateManager.Instance.OnSubGameChange();
        GameService.Instance.OnCSHouseGameChange(gameId);
        App.QuitToGameEntry(FormTeamDataManager.Clear);
    }

    public void SetVoiceRoomState(bool isInVoiceRoom)
    {
        IsInVoiceRoom = isInVoiceRoom;
        if (!FormTeamDataManager.CheckNull()) FormTeamDataManager.Instance.FennikVoiceRoomStateChange(isInVoiceRoom);
        EventDispatcher.Instance.DispatchEvent(EventType.FennikVoiceRoomStateChange, isInVoiceRoom);
    }

    public void OnClear() => SubGameStateManager.Clear();
}
