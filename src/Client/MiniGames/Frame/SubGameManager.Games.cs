using Tables;

namespace Client;

/// <summary>Which game is meant, where it is played, and whether its music is on.</summary>
public sealed partial class SubGameManager
{
    private const string AudioKey = "SubGame_Audio_";

    /// <summary>The game that is really played: what the ranked mode has drawn, or the one that was asked for.</summary>
    public static long RealGameID
    {
        get
        {
            var asked = HostAppInfo.Instance.GameId;
            if (asked != (long)SubGameType.Qualifying || FormTeamDataManager.CheckNull()) return asked;
            var drawn = (long)(FormTeamDataManager.Instance.GetHouseGameData()?.GameData?.QualifyingParam?.QualifyingGameType ?? 0);
            return drawn == 0 ? asked : drawn;
        }
    }

    public static SubGameType RealGameType => GameIdToGameType(RealGameID);

    /// <summary>Where the game is played; presents are given there.</summary>
    public static SceneType CurrentGameScene => GetSubGameSceneType(RealGameID);

    public static SceneType GetSubGameSceneType(long gameId) =>
        FindRow(gameId) is { SceneID: > 0 } row ? (SceneType)row.SceneID : SceneType.None;

    /// <summary>What players call a game; the ranked mode has no scene of its own to be named after.</summary>
    public static string NameOf(SubGameType game) =>
        SceneMan.SceneTypeToUName(GetSubGameSceneType((long)game)) is { Length: > 0 } name ? name : "CP排位赛";

    public static SubGameType GameIdToGameType(long gameId) => (SubGameType)gameId;

    public static long SubGameTypeToGameId(SubGameType type) => (long)type;

    public static bool IsSubGameAudioOn() => IsSubGameAudioOn(HostAppInfo.Instance.GameId);

    public static bool IsSubGameAudioOn(long gameId) => IsAudioOn(Key(gameId));

    public static void SetSubGameAudioState(bool isOn) => SetSubGameAudioState(HostAppInfo.Instance.GameId, isOn);

    public static void SetSubGameAudioState(long gameId, bool isOn) => SetAudioState(Key(gameId), isOn);

    public static bool IsAudioOn(string key) => ClientSettings.Preferences.Get(key, 1) == 1;

    public static void SetAudioState(string key, bool isOn) => ClientSettings.Preferences.Set(key, isOn ? 1 : 0);

    private static string Key(long gameId) => AudioKey + gameId.ToString();

    private static TableSubGame? FindRow(long gameId) => TableManager.Instance.GetSubGame(row => row.GameID == gameId);
}
