using Phase = DefProto.BridgeRace.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class BridgeRaceTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Residents_race_to_the_end_without_help()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.BridgeRace, anna);
        for (var i = 0; i < 40; i++) { Console.Error.Write(anna.Do(() => Game(anna).Players.First().Transform.Position.ToString()) + " "); park.Run(0.02); }
        foreach (var error in anna.Errors) Console.Error.WriteLine(error);
        for (var i = 0; i < 40 && Game(anna).Phase != Phase.Settle; i++)
        {
            park.Run(5);
            Console.Error.WriteLine(anna.Do(() => $"{i * 5 + 5} {Game(anna).Phase} " + string.Join(" ", Game(anna).rankList!.Select(rank => $"{rank.TeamId}:{rank.Point}")) + " " + string.Join(" ", Game(anna).Players.Select(player => $"{player.GetTeamID()}/{player.GetBrickCount()}@{player.Transform.Position.X:0.0},{player.Transform.Position.Y:0.0},{player.Transform.Position.Z:0.0}"))));
        }
        Assert.Equal(Phase.Settle, Game(anna).Phase);
    }

    private static SubGameBridgeRace Game(ParkPlayer player) => player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>())!;
}
