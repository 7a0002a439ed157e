using DefProto;

namespace Server.Tests;

public sealed class SeasonTests
{
    /// <summary>Ranked points that two good players earn together per evening, by playing three games and winning 80% of them.</summary>
    private const int GoodPairPointsPerEvening = 26;

    private static readonly DateTimeOffset SeasonStart = new(2026, 4, 1, 9, 0, 0, TimeSpan.Zero);

    /// <param name="evenings">The days of the season on which the park is open.</param>
    [Theory]
    [InlineData(0, 1, 2, 3, 28, 29)]
    [InlineData(28, 29)]
    public void Two_good_players_can_lead_the_ranking_when_they_play_every_evening(params int[] evenings)
    {
        var folder = Directory.CreateTempSubdirectory();
        var tables = new List<SCGameQualifyingInfo>();
        foreach (var evening in evenings)
        {
            using var test = new TestServer(folder.FullName, SeasonStart.AddDays(evening));
            var player = test.Connect();
            player.LogIn("Anna");
            tables.Add(player.SendRequest<SCGameQualifyingInfo>("game.qualifying.info", new CSGameQualifyingInfo()));
            Assert.InRange(tables[^1].Ranks.Count, 8, 12);
            Assert.InRange(tables[^1].Ranks[0].Score, 12 + evening * 12, 48 + evening * GoodPairPointsPerEvening);
        }
        Assert.NotEqual(GetScores(tables[^2]), GetScores(tables[^1]));
        // The residents' scores depend only on the date, not on how often the park was open.
        Assert.Equal(GetScores(tables[^2]), GetScores(GetRanking(SeasonStart.AddDays(28))));
        folder.Delete(recursive: true);
    }

    [Fact]
    public void Season_does_not_grow_when_a_player_gets_a_new_teammate_again_and_again()
    {
        using var test = new TestServer(openingTime: SeasonStart, residents: 12);
        var player = test.Connect();
        player.LogIn("Anna");
        // Each time, a new resident without a profile takes the other seat.
        foreach (var resident in test.Park.Get<Residents>().All)
            player.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = resident.Uid });
        var pairs = test.Park.Get<Seasons>().Current!.Pairs;
        var before = pairs.Count;
        for (var i = 0; i < 10; i++)
        {
            player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (int)HouseGame.Types.Type.Qualifying });
            test.Run(5);
            player.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        }
        Assert.Equal(before + 1, pairs.Count);
    }

    private static SCGameQualifyingInfo GetRanking(DateTimeOffset date)
    {
        using var test = new TestServer(openingTime: date);
        var player = test.Connect();
        player.LogIn("Ben");
        return player.SendRequest<SCGameQualifyingInfo>("game.qualifying.info", new CSGameQualifyingInfo());
    }

    private static int[] GetScores(SCGameQualifyingInfo ranking) => [.. ranking.Ranks.Select(rank => (int)rank.Score)];
}
