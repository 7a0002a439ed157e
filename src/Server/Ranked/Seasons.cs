using System.Globalization;
using Tables;

namespace Server;

/// <summary>The ranked mode's seasons: where every pair stands, and what its grade is worth.</summary>
public sealed class Seasons(ParkServer server) : Feature(server)
{
    private const int LongestRecord = 60;
    private const string Kept = "ranked season";
    private const double BestChance = 0.65;
    private const int MostADay = 4;

    /// <summary>What older parks have kept, whichever season that was.</summary>
    private static readonly string[] Older = [Kept, "last ranked season"];

    private readonly Dictionary<int, RankedSeason> known = [];

    /// <summary>The season that runs now; none between seasons.</summary>
    internal RankedSeason? Current => FindRow() is { } row ? Find(row.ID) : null;

    internal RankedSeason? Previous => Current is { } open ? Find(open.Id - 1) : null;

    internal (long Begin, long End) TimesOf(int id) =>
        Server.Tables.Get<TableQualifying_Session>()?.Find(id) is { } row
            ? (Time(row.BeginTime).ToUnixTimeMilliseconds(), Time(row.EndTime).ToUnixTimeMilliseconds())
            : default;

    /// <summary>The season for which a pair plays; none when that one is over.</summary>
    internal RankedSeason? OpenFor(RankedPair pair) => Current is { } open && open.Pairs.Contains(pair) ? open : null;

    /// <summary>How two players stand together; a pair that has not played yet begins with nothing.</summary>
    internal RankedPair PairOf(Player one, Player other)
    {
        var pair = Current?.Pairs.Find(pair => pair.Is(one.Uid, other.Uid));
        if (pair is null)
        {
            pair = new RankedPair { Uids = [one.Uid, other.Uid] };
            Current?.Pairs.Add(pair);
        }
        var records = new[] { one.Describe(), other.Describe() };
        (pair.Names, pair.Avatars) = ([.. records.Select(record => record.NickName)], [.. records.Select(record => record.Avatar)]);
        return pair;
    }

    /// <summary>How often two have played together in this season.</summary>
    internal int CountMatches(long one, long other) =>
        Current?.Pairs.Find(pair => pair.Is(one, other)) is { } pair ? pair.Wins + pair.Losses : 0;

    /// <summary>The grade of so many points; 0 for none.</summary>
    internal int DanOf(int score) =>
        score <= 0
            ? 0
            : Server.Tables.Get<TableQualifying_DanRewards>()?.Rows
                .Where(row => row.DanBegin <= score).Select(row => row.ID).DefaultIfEmpty().Max()
                ?? 0;

    internal void Count(RankedPair pair, TableQualifying_Game game, bool isWon, bool isCounted)
    {
        Tally(pair, game, isWon, isCounted);
        Save();
    }

    internal void Save()
    {
        if (Current is { } open) Server.Accounts.Save(AccountStore.Park, $"{Kept} {open.Id}", open);
    }

    private static void Tally(RankedPair pair, TableQualifying_Game game, bool isWon, bool isCounted)
    {
        var before = pair.Score;
        if (isCounted) pair.Score = Math.Max(pair.Score + (isWon ? game.WinScore : -game.LoseScore), 0);
        if (isWon) pair.Wins++;
        else pair.Losses++;
        pair.Records.Insert(0, new RankedRecord { Game = game.ID, IsWon = isWon, Change = pair.Score - before });
        if (pair.Records.Count > LongestRecord) pair.Records.RemoveAt(LongestRecord);
    }

    private static DateTimeOffset Time(string? text) =>
        DateTimeOffset.Parse(text ?? "", CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal);

    private TableQualifying_Session? FindRow() =>
        Server.Tables.Get<TableQualifying_Session>()?.Rows.Find(
            row => Time(row.BeginTime) <= Server.Clock.Date && Server.Clock.Date < Time(row.EndTime));

    private RankedSeason Find(int id)
    {
        if (!known.TryGetValue(id, out var season)) known[id] = season = Load(id);
        GoOn(season);
        return season;
    }

    /// <summary>The residents play every day, also while the park is closed; some are better, and all have good and bad days.</summary>
    private void GoOn(RankedSeason season)
    {
        var (begin, end) = TimesOf(season.Id);
        var days = 1 + (int)TimeSpan.FromMilliseconds(Math.Min(Server.Clock.Date.ToUnixTimeMilliseconds(), end - 1) - begin).TotalDays;
        if (season.Days >= days || Server.Tables.Get<TableQualifying_Game>()?.Rows is not { Count: > 0 } games) return;
        var pairs = season.Pairs.FindAll(pair => pair.Uids.All(ResidentFriends.IsResident));
        // Older parks had them begin with the points of a whole season.
        if (season.Days == 0)
            foreach (var pair in pairs) (pair.Score, pair.Wins, pair.Losses) = (0, 0, 0);
        for (; season.Days < days; season.Days++)
        {
            // A day that wasn't kept comes out the same again.
            var luck = new Random(season.Id * 100_003 + season.Days * 7919);
            foreach (var (place, pair) in pairs.Index())
            {
                var chance = BestChance * (1 - place / 2d / pairs.Count);
                for (var left = luck.Next(1, MostADay + 1); left > 0; left--)
                    Tally(pair, games[luck.Next(games.Count)], luck.NextDouble() < chance, isCounted: true);
            }
        }
    }

    /// <summary>Each season is kept by itself: one that a machine's wrong clock begins too early takes nothing from the others.</summary>
    private RankedSeason Load(int id) => Older.Prepend($"{Kept} {id}")
        .Select(kind => Server.Accounts.Load<RankedSeason>(AccountStore.Park, kind)).FirstOrDefault(kept => kept?.Id == id) ?? Make(id);

    /// <summary>Others are the best in each season.</summary>
    private RankedSeason Make(int id)
    {
        var pairs = Server.Get<ResidentFriends>().All.Chunk(2).Where(pair => pair.Length == 2).ToArray();
        new Random(id).Shuffle(pairs);
        return new RankedSeason
        {
            Id = id,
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
