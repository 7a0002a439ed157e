using GameState = Client.ParkourDataManager.ParkourGameState;

namespace Client.Tests.MiniGames;

public sealed class ParkourTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void A_player_runs_with_a_resident_wins_thanks_the_mate_and_runs_again()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        Run(new Sprinter(anna));
        park.RunUntil(() => anna.Window is UIParkourWin);
        anna.Do(() => ((UIParkourWin)anna.Window!).OnClickEnsure());
        park.RunUntil(() => anna.Window is UIParkourEndGift);
        anna.Do(() => ((UIParkourEndGift)anna.Window!).OnClickSend());
        park.Run(1);
        Assert.Equal(500 - 5, anna.Do(() => (int)DataManager.Instance.goldCoin));

        anna.Do(() => GameManager.Instance.mainUI!.OnClickParkourRestart());
        park.RunUntil(() => Data(anna).CurrentGameState == GameState.Running);
        park.RunUntil(() => anna.Window is null);
        Assert.InRange(anna.Self!.Transform.Position.Z, 2, 4);
    }

    private static ParkourDataManager Data(ParkPlayer player) => player.Do(() => ParkourDataManager.Instance);

    private void Run(params Sprinter[] sprinters)
    {
        // No course takes three minutes, not even with some falls.
        for (var i = 0; i < 180 * 60; i++)
        {
            var isRunning = false;
            foreach (var sprinter in sprinters) isRunning |= sprinter.Steer();
            if (!isRunning) return;
            park.Run();
        }
        Assert.Fail(string.Join("\n", sprinters.Select(sprinter => sprinter.Place)));
    }
}
