namespace Client;

/// <summary>The mini-game that runs.</summary>
public sealed partial class SubGameManager : Singleton<SubGameManager>, IOnClear
{
    public const long Parkour = 10001;

    public const long Billiard = 10004;

    public const long Qualifying = 20000001;

    /// <summary>The game that is really played: what the ranked mode has drawn, or the one that was asked for.</summary>
    public static long RealGameID => HostAppInfo.Instance.GameId;

    public static long RealGameType => RealGameID;

    public static SceneType GetSubGameSceneType(long game) =>
        (SceneType)(TableManager.Instance.GetSubGame(row => row.GameID == game)?.SceneID ?? (int)SceneType.None);

    public void InitAndLoadGame() { }

    public void ClearCurrentScene() { }

    public void OnClear() { }
}
