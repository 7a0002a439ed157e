namespace Client.Tests;

/// <summary>Brings players into mini-games.</summary>
public sealed partial class TestPark
{
    /// <summary>
    /// Takes players from the park into a mini-game, and waits until it has started. The players form one party, and residents take the
    /// remaining seats.
    /// </summary>
    public void Play(SubGameType game, params ParkPlayer[] players)
    {
        foreach (var player in players)
        {
            // A player who is already waiting in the lobby of this game stays there.
            if (!player.Do(() => HostAppInfo.Instance.GameId == (long)game && player.World.FindFirst<UIFormTeam>() is not null))
                player.Do(() => SubGameNavigation.GoToLobby(game));
            var lobby = WaitForLobby(player);
            RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
            player.Press(lobby.OnClickPrepare);
        }
        RunUntil(() => players[0].Do(() => FormTeamDataManager.Instance.ParkourIsReady));
        RunUntil(
            () => players[0].Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players) is var seated
                && seated.All(player => player.IsReady) && players.All(player => seated.Any(other => other.User.Uid == player.Uid)));
        players[0].Press(WaitForLobby(players[0]).OnClickStart);
        RunUntil(() => players.All(player => player.Do(IsInMiniGame)));
        Run(0.5);
    }

    /// <summary>Returns whether the current client's player is in a mini-game that has started.</summary>
    public static bool IsInMiniGame() =>
        SceneMan.Instance.GetCurrentSceneController() is SceneParkourController { chunkController.Chunk1.Count: > 0 }
        || (!SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() is not null);

    /// <summary>Waits until a player is in a lobby, and returns the lobby's window.</summary>
    public UIFormTeam WaitForLobby(ParkPlayer player)
    {
        UIFormTeam? Find() => player.Do(() => player.World.FindAll<UIFormTeam>().FirstOrDefault());
        RunUntil(() => Find() is not null);
        Run(0.1);
        return Find()!;
    }
}
