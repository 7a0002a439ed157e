using System.Globalization;
using Tables;

namespace Server;

/// <summary>The ranked mode's seasons: where every pair stands, and what its grade is worth.</summary>
public sealed class Seasons(ParkServer server) : Feature(server)
{
    private const int LongestRecord = 60;
    private const string Kept = "ranked season";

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
        var before = pair.Score;
        if (isCounted) pair.Score = Math.Max(pair.Score + (isWon ? game.WinScore : -game.LoseScore), 0);
        if (isWon) pair.Wins++;
        else pair.Losses++;
        pair.Records.Insert(0, new RankedRecord { Game = game.ID, IsWon = isWon, Change = pair.Score - before });
        if (pair.Records.Count > LongestRecord) pair.Records.RemoveAt(LongestRecord);
        Save();
    }

    internal void Save()
    {
        if (Current is { } open) Server.Accounts.Save(AccountStore.Park, $"{Kept} {open.Id}", open);
    }

    private static DateTimeOffset Time(string? text) =>
        DateTimeOffset.Parse(text ?? "", CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal);

    private TableQualifying_Session? FindRow() =>
        Server.Tables.Get<TableQualifying_Session>()?.Rows.Find(
            row => Time(row.BeginTime) <= Server.Clock.Date && Server.Clock.Date < Time(row.EndTime));

    private RankedSeason Find(int id) => known.TryGetValue(id, out var season) ? season : known[id] = Load(id);

    /// <summary>Each season is kept by itself: one that a machine's wrong clock begins too early takes nothing from the others.</summary>
    private RankedSeason Load(int id) => Older.Prepend($"{Kept} {id}")
        .Select(kind => Server.Accounts.Load<RankedSeason>(AccountStore.Park, kind)).FirstOrDefault(kept => kept?.Id == id) ?? Make(id);

    /// <summary>The residents have played already, with other luck in each season.</summary>
    private RankedSeason Make(int id)
    {
        var luck = new Random(id);
        var pairs = Server.Get<PenPals>().All.Chunk(2).Where(pair => pair.Length == 2).ToArray();
        luck.Shuffle(pairs);
        var opened = new RankedSeason { Id = id };
        foreach (var (place, pair) in pairs.Index())
        {
            var (wins, losses) = (3 + place * 4 + luck.Next(4), place * 2);
            opened.Pairs.Add(new RankedPair
            {
                Uids = [.. pair.Select(person => person.Uid)],
                Names = [.. pair.Select(person => person.Name)],
                Avatars = [.. pair.Select(person => person.Avatar)],
                Score = wins * 12 - losses * 4,
                Wins = wins,
                Losses = losses,
            });
        }
        return opened;
    }
}
