using DefProto;

namespace Server.Tests;

public sealed class SeasonTests
{
    /// <summary>Ranked points per evening of a good pair, which plays three games an evening and wins four out of five.</summary>
    private const int GoodDay = 26;

    private static readonly DateTimeOffset Begin = new(2026, 4, 1, 9, 0, 0, TimeSpan.Zero);

    /// <param name="evenings">The days of the season on which the park is open.</param>
    [Theory]
    [InlineData(0, 1, 2, 3, 28, 29)]
    [InlineData(28, 29)]
    public void A_good_pair_can_rise_at_any_time_of_a_season(params int[] evenings)
    {
        var folder = Directory.CreateTempSubdirectory();
        var tables = new List<SCGameQualifyingInfo>();
        foreach (var evening in evenings)
        {
            using var test = new TestServer(folder.FullName, Begin.AddDays(evening));
            var player = test.Connect();
            player.Enter("Anna");
            tables.Add(player.Ask<SCGameQualifyingInfo>("game.qualifying.info", new CSGameQualifyingInfo()));
            Assert.InRange(tables[^1].Ranks.Count, 8, 12);
            Assert.InRange(tables[^1].Ranks[0].Score, 12 + evening * 12, 48 + evening * GoodDay);
        }
        Assert.NotEqual(Scores(tables[^2]), Scores(tables[^1]));
        // Residents have played the same games, however often the park was open.
        Assert.Equal(Scores(tables[^2]), Scores(Look(Begin.AddDays(28))));
        folder.Delete(recursive: true);
    }

    private static SCGameQualifyingInfo Look(DateTimeOffset date)
    {
        using var test = new TestServer(opens: date);
        var player = test.Connect();
        player.Enter("Ben");
        return player.Ask<SCGameQualifyingInfo>("game.qualifying.info", new CSGameQualifyingInfo());
    }

    private static int[] Scores(SCGameQualifyingInfo table) => [.. table.Ranks.Select(rank => (int)rank.Score)];
}
