namespace Client.Tests.MiniGames;

public sealed class LobbyTests
{
    [Fact]
    public void From_the_park_into_a_game_and_back()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Play(SubGameType.Gobang, anna);
        Assert.True(anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>()) is { GobangInfo: not null });

        anna.Do(App.ForceQuitSubGame);
        var lobby = park.FindLobby(anna);
        park.Run(1);
        Assert.True(anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam && !FormTeamDataManager.Instance.IsInGame));
        anna.Do(lobby.OnClickReturn);
        park.RunUntil(() => anna.Self is not null);
        Assert.Equal(SceneType.ParkScene, anna.Do(SceneMan.Instance.GetCurrentSceneType));
    }
}
