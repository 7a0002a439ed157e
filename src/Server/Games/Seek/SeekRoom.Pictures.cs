using DefProto;
using Tables;
using Item = DefProto.FindSomething.Types.Item;
using State = DefProto.FindSomething.Types.State;
using Target = DefProto.FindSomething.Types.Stage.Types.Target;

namespace Server;

/// <summary>What the pictures hold, and how a resident looks at them.</summary>
public sealed partial class SeekRoom
{
    private const int Rows = 6;
    private const int Things = 72;
    private const float RowHeight = 200;
    private const float ColumnWidth = 172;
    private const float Border = 150;
    private const int MostMagnifiers = 3;
    private const int GiftEvery = 3;
    private const int HardLevels = 5;
    private const int PlainGift = 1;
    private const int SeekGift = 8;

    /// <summary>
    /// How far a thing may lie from its place, in hundredths of the way to the next one: neighbours cover each other, but
    /// never wholly.
    /// </summary>
    private const int Disorder = 30;

    /// <summary>
    /// A resident leaves the search to the player until nothing has been found for so long; after a lost level they help
    /// sooner.
    /// </summary>
    private static readonly TimeSpan LongestPatience = TimeSpan.FromSeconds(25);
    private static readonly TimeSpan ShortestPatience = TimeSpan.FromSeconds(7);
    private static readonly TimeSpan PatienceStep = TimeSpan.FromSeconds(6);
    private static readonly TimeSpan GiftTime = TimeSpan.FromSeconds(30);

    private long lastItem;
    private TimeSpan patience = LongestPatience;
    private ServerClock.Timer? help;

    private List<TableFindSomethingPic> Pictures => Server.Tables.Get<TableFindSomethingPic>()?.Rows ?? [];

    private SCFindSomethingInfoPush LayOut(int level)
    {
        var rows = Server.Tables.Get<TableFindSomethingLevel>()?.Rows ?? [];
        // Past the last level the hardest take turns.
        var row = level <= rows.Count ? rows[level - 1] : rows[^(1 + (level - rows.Count) % Math.Min(HardLevels, rows.Count))];
        // Whoever comes there, or plays matches, would soon know the words by heart. Both sides of a match seek the same.
        var match = Lobby.Describe().QualifyingParam?.QualifyingEnterTimestamp ?? 0;
        var draw = match > 0 ? new Random((int)(match % int.MaxValue)) : level > rows.Count ? Random : null;
        Func<int, int> wordFor = draw is null ? word => word : Rephrase(draw);
        var start = Clock.Milliseconds + (long)StartTime.TotalMilliseconds;
        var made = new SCFindSomethingInfoPush
        {
            Level = level,
            State = State.Running,
            StartTimestamp = start,
            EndTimestamp = start + row.TimeLimit * 1000L,
            MagnifierCount = Math.Min(row.Magnifier, MostMagnifiers),
        };
        int[][]?[] stages = [row.KeyWords1, row.KeyWords2, row.KeyWords3];
        foreach (var wanted in stages)
            if (wanted is { Length: > 0 })
            {
                var targets = wanted.Select(pair => new Target { KeyId = wordFor(pair[0]), Count = pair[1] });
                made.Stages.Add(new FindSomething.Types.Stage { Targets = { targets } });
            }

        var pictures = made.Stages.SelectMany(stage => stage.Targets)
            .SelectMany(target => Enumerable.Range(0, target.Count).Select(_ => Draw(target.KeyId)))
            .ToList();
        while (pictures.Count < Things) pictures.Add(DrawRarest(pictures));
        var shuffled = pictures.ToArray();
        Random.Shuffle(shuffled);
        var items = new List<Item>();
        foreach (var (place, picture) in shuffled.Index())
        {
            var (column, line) = Math.DivRem(place, Rows);
            items.Add(new Item
            {
                Uuid = ++lastItem,
                Id = picture,
                Position = new Vector2 { X = Border + (column + Jitter()) * ColumnWidth, Y = Border + (line + Jitter()) * RowHeight },
                Angle = Random.Next(-35, 36),
                Scale = 0.8f + Random.NextSingle() * 0.75f,
            });
        }
        // Small things lie on large ones: all can be seen.
        foreach (var item in items.OrderByDescending(item => item.Scale)) made.Items.Add(item.Uuid, item);
        HideChests(made, row);
        AddGift(made);
        return made;

        float Jitter() => Random.Next(-Disorder, Disorder + 1) / 100f;
    }

    /// <summary>Gives another word for each: for a kind of things another kind, for a single thing another one, and none twice.</summary>
    private Func<int, int> Rephrase(Random random)
    {
        var pictures = Pictures.SelectMany(picture => picture.KeyWords ?? []).CountBy(word => word).ToDictionary();
        var free = pictures.Keys.Order().ToList();
        return wanted =>
        {
            var fitting = free.FindAll(word => pictures[word] > 1 == pictures[wanted] > 1);
            var word = fitting[random.Next(fitting.Count)];
            free.Remove(word);
            return word;
        };
    }

    private void HideChests(SCFindSomethingInfoPush made, TableFindSomethingLevel row)
    {
        var sought = made.Items.Values.Where(item => made.Stages.Any(stage => stage.Targets.Any(target => Fits(item, target)))).ToArray();
        Random.Shuffle(sought);
        foreach (var (number, item) in sought.Take(row.Chest * 2).Index())
            (item.ChestTime, item.ChestMagnifier) = (number % 2 == 0, number % 2 == 1);
    }

    /// <summary>Now and then a level ends with a gift for the other.</summary>
    private void AddGift(SCFindSomethingInfoPush made)
    {
        if (made.Level % GiftEvery != 0) return;
        var gifts = (Server.Tables.Get<TableGift>()?.Rows ?? [])
            .Where(gift => gift.Price is > 0 and <= 20 && gift.Type is PlainGift or SeekGift)
            .ToList();
        if (gifts.Count == 0) return;
        foreach (var player in Players)
        {
            var gift = gifts[Random.Next(gifts.Count)];
            if (player is not Resident && OfferThanks(player.Uid, gift.ID) is { } offer) made.Gift.Add(player.Uid, offer);
        }
    }

    /// <summary>Something new for the place of what was found: what is still sought and missing, else anything.</summary>
    private Item Refill(Item found)
    {
        var missing = info.Stages.Skip(info.CurrentStage).SelectMany(stage => stage.Targets)
            .FirstOrDefault(target => info.Items.Values.Count(item => Fits(item, target)) < target.Count - target.Finish);
        var fresh = new Item(found)
        {
            Uuid = ++lastItem,
            Id = missing is null ? DrawRarest(info.Items.Values.Select(item => item.Id)) : Draw(missing.KeyId),
            ChestTime = false,
            ChestMagnifier = false,
        };
        info.Items.Add(fresh.Uuid, fresh);
        return fresh;
    }

    private int Draw(int keyWord)
    {
        var fitting = Pictures.FindAll(picture => picture.KeyWords?.Contains(keyWord) == true);
        return fitting[Random.Next(fitting.Count)].ID;
    }

    /// <summary>Nothing lies there for a third time before all else does for a second.</summary>
    /// <param name="there">What lies there already.</param>
    private int DrawRarest(IEnumerable<int> there)
    {
        var counts = there.CountBy(id => id).ToDictionary();
        var rarest = Pictures.GroupBy(picture => counts.GetValueOrDefault(picture.ID)).MinBy(group => group.Key)!.ToList();
        return rarest[Random.Next(rarest.Count)].ID;
    }

    private bool Fits(Item item, Target target) =>
        Server.Tables.Get<TableFindSomethingPic>()?.Find(item.Id)?.KeyWords?.Contains(target.KeyId) == true;

    /// <summary>What the present stage still wants of a thing; none when it wants something else.</summary>
    private Target? FindTarget(Item item) =>
        info.Stages[info.CurrentStage].Targets.FirstOrDefault(target => target.Finish < target.Count && Fits(item, target));

    private Item? FindSought() => info.Items.Values.FirstOrDefault(item => FindTarget(item) is not null);

    /// <summary>Begins to wait until a player seems to be stuck.</summary>
    private void WaitToHelp()
    {
        help?.Stop();
        if (Players.FirstOrDefault(player => player is Resident) is not { } resident) return;
        help = After(patience + TimeSpan.FromMilliseconds(Math.Max(info.StartTimestamp - Clock.Milliseconds, 0)), () =>
        {
            if (CanSearch(resident) && FindSought() is { } item) Pick(resident, item.Uuid);
        });
    }

    private void Learn(bool isWon) =>
        patience = isWon ? LongestPatience : patience - PatienceStep > ShortestPatience ? patience - PatienceStep : ShortestPatience;
}
