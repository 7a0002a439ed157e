using System.Globalization;
using Tables;

namespace Server;

/// <summary>Manages the seasons of the ranked mode, with the scores and grades of all pairs.</summary>
public sealed class Seasons(ParkServer server) : Feature(server)
{
    private const int MaxRecords = 60;

    /// <summary>Maximum number of pairs in a season. Without a limit, saving and sorting them could slow down the park.</summary>
    private const int MaxPairs = 2000;
    private const string SaveKey = "ranked season";
    private const double BestWinChance = 0.65;
    private const int MaxMatchesPerDay = 4;

    /// <summary>Keys under which earlier versions saved seasons.</summary>
    private static readonly string[] OldSaveKeys = [SaveKey, "last ranked season"];

    private readonly Dictionary<int, RankedSeason> loadedSeasons = [];

    /// <summary>The current season of the ranked mode, or null between seasons.</summary>
    public RankedSeason? Current => FindCurrentSeasonRow() is { } row ? GetSeason(row.ID) : null;

    internal RankedSeason? Previous => Current is { } open ? GetSeason(open.Id - 1) : null;

    internal (long Begin, long End) GetBeginAndEnd(int seasonId) =>
        Server.Tables.Get<TableQualifying_Session>()?.Find(seasonId) is { } row
            ? (ParseTime(row.BeginTime).ToUnixTimeMilliseconds(), ParseTime(row.EndTime).ToUnixTimeMilliseconds())
            : default;

    /// <summary>Returns the season in which a pair is playing, or null if that season is over.</summary>
    internal RankedSeason? FindOpenSeason(RankedPair pair) => Current is { } open && open.Pairs.Contains(pair) ? open : null;

    /// <summary>Returns the results of two players as a pair. A new pair starts without points.</summary>
    internal RankedPair GetOrAddPair(Player firstPlayer, Player secondPlayer)
    {
        var pair = Current?.Pairs.Find(pair => pair.ConsistsOf(firstPlayer.Uid, secondPlayer.Uid));
        if (pair is null)
        {
            pair = new RankedPair { Uids = [firstPlayer.Uid, secondPlayer.Uid] };
            // Residents without a profile never return, so keep only the player's latest pair with one of them.
            Current?.Pairs.RemoveAll(
                other => other.Uids.Intersect(pair.Uids).Any() && other.Uids.Any(uid => Server.Get<Friends>().FindPerson(uid) is null));
            // Keep the pairs who sit together now, because they may be playing for their first points. Strangers lose their places first.
            var trustedUids = Server.Get<Admission>().FindTrustedAuthors();
            if (Current?.Pairs is { Count: >= MaxPairs } pairs
                && pairs.Where(other => !other.Uids.All(ResidentFriends.IsResident) && !Server.Get<Lobbies>().AreSeatedTogether(other.Uids))
                    .MinBy(other => (other.Uids.Any(trustedUids.Contains), other.Score, other.Wins)) is { } weakest)
                pairs.Remove(weakest);
            Current?.Pairs.Add(pair);
        }
        var records = new[] { firstPlayer.CreatePlayerMessage(), secondPlayer.CreatePlayerMessage() };
        (pair.Names, pair.Avatars) = ([.. records.Select(record => record.NickName)], [.. records.Select(record => record.Avatar)]);
        return pair;
    }

    /// <summary>Returns how many matches two players have played together in this season.</summary>
    internal int CountMatches(long firstUid, long secondUid) =>
        Current?.Pairs.Find(pair => pair.ConsistsOf(firstUid, secondUid)) is { } pair ? pair.Wins + pair.Losses : 0;

    /// <summary>Returns the grade for a score, or 0 if the score is too low for a grade.</summary>
    internal int GetGrade(int score) =>
        score <= 0
            ? 0
            : Server.Tables.Get<TableQualifying_DanRewards>()?.Rows
                .Where(row => row.DanBegin <= score).Select(row => row.ID).DefaultIfEmpty().Max()
                ?? 0;

    internal void AddResult(RankedPair pair, TableQualifying_Game game, bool isWon, bool changesScore)
    {
        AddResultToPair(pair, game, isWon, changesScore);
        SaveCurrentSeason();
    }

    internal void SaveCurrentSeason()
    {
        if (Current is { } open) Server.Accounts.Save(AccountStore.ParkUid, $"{SaveKey} {open.Id}", open);
    }

    private static void AddResultToPair(RankedPair pair, TableQualifying_Game game, bool isWon, bool changesScore)
    {
        var before = pair.Score;
        if (changesScore) pair.Score = Math.Max(pair.Score + (isWon ? game.WinScore : -game.LoseScore), 0);
        if (isWon) pair.Wins++;
        else pair.Losses++;
        pair.Records.Insert(0, new RankedRecord { Game = game.ID, IsWon = isWon, Change = pair.Score - before });
        if (pair.Records.Count > MaxRecords) pair.Records.RemoveAt(MaxRecords);
    }

    private static DateTimeOffset ParseTime(string? text) =>
        DateTimeOffset.Parse(text ?? "", CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal);

    private TableQualifying_Session? FindCurrentSeasonRow() =>
        Server.Tables.Get<TableQualifying_Session>()?.Rows.Find(
            row => ParseTime(row.BeginTime) <= Server.Clock.Date && Server.Clock.Date < ParseTime(row.EndTime));

    private RankedSeason GetSeason(int seasonId)
    {
        if (!loadedSeasons.TryGetValue(seasonId, out var season)) loadedSeasons[seasonId] = season = LoadOrCreateSeason(seasonId);
        SimulateResidentMatches(season);
        return season;
    }

    /// <summary>Simulates the residents' matches up to today, including the days on which the server wasn't running.</summary>
    private void SimulateResidentMatches(RankedSeason season)
    {
        var (begin, end) = GetBeginAndEnd(season.Id);
        var days = 1 + (int)TimeSpan.FromMilliseconds(Math.Min(Server.Clock.Date.ToUnixTimeMilliseconds(), end - 1) - begin).TotalDays;
        if (season.Days >= days || Server.Tables.Get<TableQualifying_Game>()?.Rows is not { Count: > 0 } games) return;
        var pairs = season.Pairs.FindAll(pair => pair.Uids.All(ResidentFriends.IsResident));
        // Earlier versions gave residents the points for the whole season at once. Start again from 0.
        if (season.Days == 0)
            foreach (var pair in pairs) (pair.Score, pair.Wins, pair.Losses) = (0, 0, 0);
        for (; season.Days < days; season.Days++)
        {
            // Use the day as the random seed, so that simulating it again gives the same results.
            var random = new Random(season.Id * 100_003 + season.Days * 7919);
            foreach (var (place, pair) in pairs.Index())
            {
                var chance = BestWinChance * (1 - place / 2d / pairs.Count);
                for (var left = random.Next(1, MaxMatchesPerDay + 1); left > 0; left--)
                    AddResultToPair(pair, games[random.Next(games.Count)], random.NextDouble() < chance, changesScore: true);
            }
        }
    }

    /// <summary>Loads a season, or creates it if it hasn't been saved yet.</summary>
    private RankedSeason LoadOrCreateSeason(int seasonId) => OldSaveKeys.Prepend($"{SaveKey} {seasonId}")
        .Select(kind => Server.Accounts.Load<RankedSeason>(AccountStore.ParkUid, kind)).FirstOrDefault(kept => kept?.Id == seasonId)
            ?? CreateSeason(seasonId);

    /// <summary>Creates a season with the residents' pairs in random order. The first pairs win more often.</summary>
    private RankedSeason CreateSeason(int seasonId)
    {
        var pairs = Server.Get<ResidentFriends>().All.Chunk(2).Where(pair => pair.Length == 2).ToArray();
        new Random(seasonId).Shuffle(pairs);
        return new RankedSeason
        {
            Id = seasonId,
            Pairs =
            [
                .. pairs.Select(pair => new RankedPair
                {
                    Uids = [.. pair.Select(person => person.Uid)],
                    Names = [.. pair.Select(person => person.Name)],
                    Avatars = [.. pair.Select(person => person.Avatar)],
                }),
            ],
        };
    }
}
