/*
 * Serves what the ranked lobby displays: the current and the previous season, a pair's match
 * records and the table of grades. The season info takes the player's pair from their lobby, while
 * the other requests look it up with FindPair by the player and the teammate named in the request.
 * The places in the list and a pair's own rank are both counted in GetRanking, so they agree with
 * each other.
 */
using DefProto;
using Tables;

namespace Server;

/// <summary>Answers the requests of the ranked lobby, for example for the ranking, grades and earlier results.</summary>
public sealed partial class Ranked
{
    private const int MaxListedPairs = 100;

    private static readonly Refusal SeasonIsOver = new("OBE-8301", "qualifying is over");
    private static readonly Refusal NoHistory = new("OBE-8314", "there is no season before this one");

    [Route("game.qualifying.info")]
    public Answer<SCGameQualifyingInfo> GetSeasonInfo(Player player, CSGameQualifyingInfo request)
    {
        if (Seasons.Current is not { } season) return SeasonIsOver;
        var (begin, end) = Seasons.GetBeginAndEnd(season.Id);
        var info = new SCGameQualifyingInfo
        {
            QualifyingId = season.Id,
            Description = "每升一个段位都有奖券，段位越高奖券越好！",
            BeginTs = begin,
            EndTs = end,
            Ranks = { GetTopRanks(season, player) },
        };
        // The player's own entry stays unset when they are in no lobby or the lobby yields no
        // pair. A pair without points is still described, with rank 0.
        if (Server.Get<Lobbies>().Find(player) is { } lobby && GetOrAddPair(lobby) is { } pair)
            info.SelfRanks = ToMessage(pair, GetRank(season, pair));
        return info;
    }

    /// <summary>
    /// Without a current season, or for two players who form no pair in it, the list is empty and
    /// nothing is refused.
    /// </summary>
    [Route("game.qualifying.record")]
    public SCGameQualifyingRecord GetMatchRecords(Player player, CSGameQualifyingRecord request) => new()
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
    public Answer<SCGameQualifyingHistory> GetPreviousSeason(Player player, CSGameQualifyingHistory request)
    {
        if (Seasons.Previous is not { } season) return NoHistory;
        var (begin, end) = Seasons.GetBeginAndEnd(season.Id);
        var history =
            new SCGameQualifyingHistory { QualifyingId = season.Id, BeginTs = begin, EndTs = end, Ranks = { GetTopRanks(season, player) } };
        if (FindPair(season, player, request.OtherUid) is { } pair) history.SelfRanks = ToMessage(pair, GetRank(season, pair));
        return history;
    }

    [Route("game.qualifying.dan")]
    public Answer<SCGameQualifyingDan> GetGrades(Player player, CSGameQualifyingDan request)
    {
        if (Seasons.Current is not { } season) return SeasonIsOver;
        var pair = FindPair(season, player, request.OtherUid);
        var grades = new SCGameQualifyingDan();
        foreach (var row in Server.Tables.Get<TableQualifying_DanRewards>()?.Rows ?? [])
        {
            var reward = ToMessage(row);
            // This only describes the offer. OfferGiftsForTeammate is what names the partner and
            // saves a free gift, so looking at the grades earns nothing.
            reward.PartnerReward = Server.Get<PartnerGifts>().CreateOfferForGrade(row.ID);
            // With Rewarded at 3, rows 1 to 3 are claimed and row 4 isn't. Without a pair the
            // comparison with null is false, so no row is claimed.
            grades.Dans.Add(
                new Qualifying.Types.Dan { Id = row.ID, MinScore = row.DanBegin, Reward = reward, Claimed = pair?.Rewarded >= row.ID });
        }
        if (pair is not null) grades.SelfRanks = ToMessage(pair, GetRank(season, pair));
        return grades;
    }

    private static RankedPair? FindPair(RankedSeason? season, Player player, long teammateUid) =>
        season?.Pairs.Find(pair => pair.ConsistsOf(player.Uid, teammateUid));

    private IEnumerable<Qualifying.Types.Rank> GetTopRanks(RankedSeason season, Player player)
    {
        var isShown = Server.Get<Admission>().GetAuthorFilter(player.Uid);
        // Places are numbered before the pairs hidden from this player are dropped: if the second
        // is hidden, the list shows 1, 3, 4. The limit comes after the filter, so hidden pairs
        // don't use up any of the listed places.
        return GetRanking(season).Index().Where(entry => isShown(entry.Item.Uids)).Take(MaxListedPairs).ToList()
            .Select(entry => ToMessage(entry.Item, rank: entry.Index + 1));
    }

    /// <summary>Returns a pair's place in the ranking, starting at 1, or 0 if the pair has no points.</summary>
    private int GetRank(RankedSeason? season, RankedPair pair) =>
        season is not null && pair.Score > 0 ? GetRanking(season).TakeWhile(other => other != pair).Count() + 1 : 0;

    /// <summary>Returns the pairs of a season, best first, except those whose names are hidden from everyone.</summary>
    private IEnumerable<RankedPair> GetRanking(RankedSeason season)
    {
        // This filter runs before places are counted, so pairs hidden from everyone leave no gap
        // in the numbers, unlike those that GetTopRanks hides from a single player.
        var isShown = Server.Get<Admission>().GetAuthorFilter(AccountStore.ParkUid);
        return season.Ranking.Where(pair => isShown(pair.Uids));
    }

    /// <summary>
    /// The grade is worked out from the score each time, so it follows every change of points;
    /// Rewarded, in contrast, stays when a pair drops.
    /// </summary>
    private Qualifying.Types.Rank ToMessage(RankedPair pair, int rank) => new()
    {
        Rank_ = rank,
        Score = pair.Score,
        Players = { DescribePlayers(pair) },
        WinCount = pair.Wins,
        LoseCount = pair.Losses,
        Dan = Seasons.GetGrade(pair.Score),
    };
}
