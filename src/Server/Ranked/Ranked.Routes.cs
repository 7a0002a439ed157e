using DefProto;
using Tables;

namespace Server;

/// <summary>What the ranked lobby asks for.</summary>
public sealed partial class Ranked
{
    private const int ListLength = 100;

    private static readonly Refusal Over = new("OBE-8301", "qualifying is over");
    private static readonly Refusal NoHistory = new("OBE-8314", "there is no season before this one");

    [Route("game.qualifying.info")]
    public Answer<SCGameQualifyingInfo> Info(Player player, CSGameQualifyingInfo request)
    {
        if (Seasons.Current is not { } season) return Over;
        var (begin, end) = Seasons.TimesOf(season.Id);
        var info = new SCGameQualifyingInfo
        {
            QualifyingId = season.Id, Description = "每升一个段位都有奖券，段位越高奖券越好！", BeginTs = begin, EndTs = end, Ranks = { Ranks(season) }
        };
        if (Server.Get<Lobbies>().Find(player) is { } lobby && PairOf(lobby) is { } pair) info.SelfRanks = Describe(season, pair);
        return info;
    }

    [Route("game.qualifying.record")]
    public SCGameQualifyingRecord Records(Player player, CSGameQualifyingRecord request) => new()
    {
        Records =
        {
            (FindPair(Seasons.Current, player, request.OtherUid)?.Records ?? []).Select(record => new Qualifying.Types.Record
            {
                GameTypeId = record.Game, Result = record.IsWon
                    ? Qualifying.Types.GamePhase.Win
                    : Qualifying.Types.GamePhase.Lose, ScoreChanged = record.Change,
            }),
        },
    };

    [Route("game.qualifying.history")]
    public Answer<SCGameQualifyingHistory> History(Player player, CSGameQualifyingHistory request)
    {
        if (Seasons.Previous is not { } season) return NoHistory;
        var (begin, end) = Seasons.TimesOf(season.Id);
        var history = new SCGameQualifyingHistory { QualifyingId = season.Id, BeginTs = begin, EndTs = end, Ranks = { Ranks(season) } };
        if (FindPair(season, player, request.OtherUid) is { } pair) history.SelfRanks = Describe(season, pair);
        return history;
    }

    [Route("game.qualifying.dan")]
    public Answer<SCGameQualifyingDan> Grades(Player player, CSGameQualifyingDan request)
    {
        if (Seasons.Current is not { } season) return Over;
        var pair = FindPair(season, player, request.OtherUid);
        var grades = new SCGameQualifyingDan();
        foreach (var row in Server.Tables.Get<TableQualifying_DanRewards>()?.Rows ?? [])
        {
            var reward = Describe(row);
            reward.PartnerReward = Server.Get<PartnerGifts>().Describe(row.ID);
            grades.Dans.Add(
                new Qualifying.Types.Dan { Id = row.ID, MinScore = row.DanBegin, Reward = reward, Claimed = pair?.Rewarded >= row.ID });
        }
        if (pair is not null) grades.SelfRanks = Describe(season, pair);
        return grades;
    }

    private static RankedPair? FindPair(RankedSeason? season, Player player, long other) =>
        season?.Pairs.Find(pair => pair.Is(player.Uid, other));

    private IEnumerable<Qualifying.Types.Rank> Ranks(RankedSeason season) =>
        season.Ranking.Take(ListLength).ToList().Select(pair => Describe(season, pair));

    private Qualifying.Types.Rank Describe(RankedSeason season, RankedPair pair) => new()
    {
        Rank_ = season.RankOf(pair),
        Score = pair.Score,
        Players = { People(pair) },
        WinCount = pair.Wins,
        LoseCount = pair.Losses,
        Dan = Seasons.DanOf(pair.Score),
    };
}
