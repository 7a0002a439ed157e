namespace Client.Tests;

/// <summary>Ways into the mini-games.</summary>
public sealed partial class TestPark
{
    /// <summary>
    /// Takes players from the park into a game, together into one party when they are several. Residents take the seats
    /// that are left. All stand in the game's scene then, and the game runs.
    /// </summary>
    public void Play(SubGameType game, params ParkPlayer[] players)
    {
        foreach (var player in players)
        {
            // Who waits there already may have made it ready for this game.
            if (!player.Do(() => HostAppInfo.Instance.GameId == (long)game && player.World.FindFirst<UIFormTeam>() is not null))
                player.Do(() => SubGameNavigation.GoTo(game));
            var lobby = FindLobby(player);
            RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
            player.Press(lobby.OnClickPrepare);
        }
        RunUntil(() => players[0].Do(() => FormTeamDataManager.Instance.ParkourIsReady));
        RunUntil(
            () => players[0].Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players) is var seated
                && seated.All(player => player.IsReady) && players.All(player => seated.Any(other => other.User.Uid == player.Uid)));
        players[0].Press(FindLobby(players[0]).OnClickStart);
        RunUntil(() => players.All(player => player.Do(IsPlaying)));
        Run(0.5);
    }

    /// <summary>The player in whose client this is asked stands in a game.</summary>
    public static bool IsPlaying() =>
        SceneMan.Instance.GetCurrentSceneController() is SceneParkourController { chunkController.Chunk1.Count: > 0 }
        || (!SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is not null);

    /// <summary>The lobby that a player comes to.</summary>
    public UIFormTeam FindLobby(ParkPlayer player)
    {
        UIFormTeam? Find() => player.Do(() => player.World.FindAll<UIFormTeam>().FirstOrDefault());
        RunUntil(() => Find() is not null);
        Run(0.1);
        return Find()!;
    }
}
