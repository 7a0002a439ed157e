namespace Client;

/// <summary>Loads the scene of a mini-game when a round starts in the lobby.</summary>
public sealed partial class SubGameManager
{
    private const string LeaveButton = "Assets/GameRes/NewUI/CommonPop/Prefabs/subgame_leave.prefab";

    public void InitAndLoadGame()
    {
        SubscribeToEvents();
        LoadGame(RealGameID);
    }

    private void LoadGame(long gameId)
    {
        var game = FormTeamDataManager.Instance.GetHouseGameData()?.GameData;
        var scene = SceneMan.ServiceSceneTypeToSceneType(game?.SceneType);
        if (game is null || scene == SceneType.None || scene != GetSubGameSceneType(gameId))
        {
            App.QuitToGameEntry();
            return;
        }
        EnterSubGameScene(scene, game.SceneUid, players => StartGame(GameIdToGameType(gameId), players));
    }

    private void EnterSubGameScene(SceneType sceneType, long sceneID, Action<IList<DefProto.Player>> onJoined)
    {
        ClearCurrentScene();
        SceneMan.Instance.ChangeNextScene(
            SceneMan.SceneTypeToName(sceneType), finished: () => JoinSubGameScene(sceneType, sceneID, onJoined));
    }

    private void JoinSubGameScene(SceneType sceneType, long sceneID, Action<IList<DefProto.Player>> onJoined) =>
        GameService.Instance.JoinScene(sceneID, SceneMan.SceneTypeToServiceSceneType(sceneType) ?? "", (players, _) =>
        {
            // If the round has ended while the scene was loading, the player has missed the message to return to the lobby.
            if (FormTeamDataManager.Instance is { IsInGame: false, IsSettlement: false })
            {
                App.QuitToGameEntry();
                return;
            }
            // Start the game first. Otherwise, it would miss the events about players who are already in the scene.
            onJoined(players);
            OnSCPlayerJoin(players);
        }, (code, message) =>
        {
            LogUtil.LogError($"No way into {sceneType}: {code} {message}");
            NoticeAndQuit("进入场景失败，请退出重进。");
        });

    /// <summary>Starts a mini-game in the scene that has just been loaded. Parkour is ignored, because the park runs it.</summary>
    public void StartGame(SubGameType game, IList<DefProto.Player> players)
    {
        if (game == SubGameType.Parkour) return;
        if (SubGames.CreateGame(game) is not { } newGame)
        {
            NoticeAndQuit("游戏加载错误");
            return;
        }
        subGame = newGame;
        newGame.Begin(players);
        UIManager.Instance.OpenLevelWindow(LeaveButton);
    }
}
