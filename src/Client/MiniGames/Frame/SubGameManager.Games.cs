using Tables;

namespace Client;

/// <summary>Determines which mini-game is being played and in which scene, and stores whether its sound is on.</summary>
public sealed partial class SubGameManager
{
    private const string AudioKey = "SubGame_Audio_";

    /// <summary>The ID of the game that is being played. In ranked mode, the server chooses the game at random.</summary>
    public static long RealGameID
    {
        get
        {
            var requestedId = HostAppInfo.Instance.GameId;
            if (requestedId != (long)SubGameType.Qualifying || FormTeamDataManager.CheckNull()) return requestedId;
            var drawnId = (long)(FormTeamDataManager.Instance.GetHouseGameData()?.GameData?.QualifyingParam?.QualifyingGameType ?? 0);
            return drawnId == 0 ? requestedId : drawnId;
        }
    }

    public static SubGameType RealGameType => GameIdToGameType(RealGameID);

    /// <summary>The type of scene in which the current game is being played.</summary>
    public static SceneType CurrentGameScene => GetSubGameSceneType(RealGameID);

    public static SceneType GetSubGameSceneType(long gameId) =>
        FindGameRow(gameId) is { SceneID: > 0 } row ? (SceneType)row.SceneID : SceneType.None;

    /// <summary>Returns the name that players see for a game or for the ranked mode.</summary>
    public static string GetGameName(SubGameType game) =>
        SceneMan.SceneTypeToUName(GetSubGameSceneType((long)game)) is { Length: > 0 } name ? name : "CP排位赛";

    public static SubGameType GameIdToGameType(long gameId) => (SubGameType)gameId;

    public static long SubGameTypeToGameId(SubGameType type) => (long)type;

    public static bool IsSubGameAudioOn() => IsSubGameAudioOn(HostAppInfo.Instance.GameId);

    public static bool IsSubGameAudioOn(long gameId) => IsAudioOn(GetAudioPreferenceKey(gameId));

    public static void SetSubGameAudioState(bool isOn) => SetSubGameAudioState(HostAppInfo.Instance.GameId, isOn);

    public static void SetSubGameAudioState(long gameId, bool isOn) => SetAudioState(GetAudioPreferenceKey(gameId), isOn);

    public static bool IsAudioOn(string preferenceKey) => ClientSettings.Preferences.Get(preferenceKey, 1) == 1;

    public static void SetAudioState(string preferenceKey, bool isOn) => ClientSettings.Preferences.Set(preferenceKey, isOn ? 1 : 0);

    private static string GetAudioPreferenceKey(long gameId) => AudioKey + gameId.ToString();

    private static TableSubGame? FindGameRow(long gameId) => TableManager.Instance.GetSubGame(row => row.GameID == gameId);
}
