namespace Client.Tests.MiniGames;

public sealed class FishArenaTests
{
    [Fact]
    public void Try()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Play(SubGameType.FishIO, anna);
        park.Run(3);
        Assert.True(Game(anna).IsGaming);
        Assert.NotNull(Game(anna).SelfFish);
        park.Run(20);
    }

    private static SubGameFishIO Game(ParkPlayer player) => player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!);
}
