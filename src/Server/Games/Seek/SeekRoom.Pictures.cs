using DefProto;
using Tables;
using Item = DefProto.FindSomething.Types.Item;
using State = DefProto.FindSomething.Types.State;
using Target = DefProto.FindSomething.Types.Stage.Types.Target;

namespace Server;

/// <summary>Creates the pictures in which players look for items, and lets residents help with the search.</summary>
public sealed partial class SeekRoom
{
    private const int Rows = 6;
    private const int ItemCount = 72;
    private const float RowHeight = 200;
    private const float ColumnWidth = 172;
    private const float Border = 150;
    private const int MaxMagnifiers = 3;
    private const int GiftInterval = 3;
    private const int RepeatedLevels = 5;
    private const int PlainGift = 1;
    private const int SeekGift = 8;

    /// <summary>
    /// Maximum distance between an item and its place in the grid, as a percentage of the grid spacing. This keeps items from hiding each
    /// other completely.
    /// </summary>
    private const int MaxOffset = 30;

    /// <summary>How long residents wait before they help the players find an item. The time gets shorter after each lost level.</summary>
    private static readonly TimeSpan LongestPatience = TimeSpan.FromSeconds(25);
    private static readonly TimeSpan ShortestPatience = TimeSpan.FromSeconds(7);
    private static readonly TimeSpan PatienceStep = TimeSpan.FromSeconds(6);
    private static readonly TimeSpan GiftTime = TimeSpan.FromSeconds(30);

    private long lastItemId;
    private TimeSpan patience = LongestPatience;
    private ServerClock.Timer? helpTimer;

    private List<TableFindSomethingPic> Pictures => Server.Tables.Get<TableFindSomethingPic>()?.Rows ?? [];

    private SCFindSomethingInfoPush CreateLevel(int level)
    {
        var rows = Server.Tables.Get<TableFindSomethingLevel>()?.Rows ?? [];
        // After the last level, keep repeating the hardest ones.
        var row = level <= rows.Count ? rows[level - 1] : rows[^(1 + (level - rows.Count) % Math.Min(RepeatedLevels, rows.Count))];
        // Use random search words in ranked matches and repeated levels, so that players can't learn them by heart. Both teams in a match
        // get the same words.
        var match = Lobby.ToMessage().QualifyingParam?.QualifyingEnterTimestamp ?? 0;
        var draw = match > 0 ? new Random((int)(match % int.MaxValue)) : level > rows.Count ? Random : null;
        Func<int, int> getWord = draw is null ? word => word : CreateWordReplacer(draw);
        var start = Clock.Milliseconds + (long)StartTime.TotalMilliseconds;
        var levelInfo = new SCFindSomethingInfoPush
        {
            Level = level,
            State = State.Running,
            StartTimestamp = start,
            EndTimestamp = start + row.TimeLimit * 1000L,
            MagnifierCount = Math.Min(row.Magnifier, MaxMagnifiers),
        };
        int[][]?[] stages = [row.KeyWords1, row.KeyWords2, row.KeyWords3];
        foreach (var wanted in stages)
            if (wanted is { Length: > 0 })
            {
                var targets = wanted.Select(pair => new Target { KeyId = getWord(pair[0]), Count = pair[1] });
                levelInfo.Stages.Add(new FindSomething.Types.Stage { Targets = { targets } });
            }

        var pictures = levelInfo.Stages.SelectMany(stage => stage.Targets)
            .SelectMany(target => Enumerable.Range(0, target.Count).Select(_ => PickPictureForWord(target.KeyId)))
            .ToList();
        while (pictures.Count < ItemCount) pictures.Add(PickLeastUsedPicture(pictures));
        var shuffled = pictures.ToArray();
        Random.Shuffle(shuffled);
        var items = new List<Item>();
        foreach (var (place, picture) in shuffled.Index())
        {
            var (column, line) = Math.DivRem(place, Rows);
            items.Add(new Item
            {
                Uuid = ++lastItemId,
                Id = picture,
                Position = new Vector2 { X = Border + (column + Jitter()) * ColumnWidth, Y = Border + (line + Jitter()) * RowHeight },
                Angle = Random.Next(-35, 36),
                Scale = 0.8f + Random.NextSingle() * 0.75f,
            });
        }
        // Draw small items on top of large ones, so that none of them is hidden.
        foreach (var item in items.OrderByDescending(item => item.Scale)) levelInfo.Items.Add(item.Uuid, item);
        HideChests(levelInfo, row);
        AddGiftOffers(levelInfo);
        return levelInfo;

        float Jitter() => Random.Next(-MaxOffset, MaxOffset + 1) / 100f;
    }

    /// <summary>
    /// Returns a function that replaces search words with random ones. If a word fits several items, so does the new one.
    /// </summary>
    private Func<int, int> CreateWordReplacer(Random random)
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

    private void HideChests(SCFindSomethingInfoPush levelInfo, TableFindSomethingLevel row)
    {
        var neededItems = levelInfo.Items.Values.Where(
            item => levelInfo.Stages.Any(stage => stage.Targets.Any(target => FitsTarget(item, target)))).ToArray();
        Random.Shuffle(neededItems);
        foreach (var (number, item) in neededItems.Take(row.Chest * 2).Index())
            (item.ChestTime, item.ChestMagnifier) = (number % 2 == 0, number % 2 == 1);
    }

    /// <summary>After every third level, offers each player a gift that they can buy for the other one.</summary>
    private void AddGiftOffers(SCFindSomethingInfoPush levelInfo)
    {
        if (levelInfo.Level % GiftInterval != 0) return;
        var gifts = (Server.Tables.Get<TableGift>()?.Rows ?? [])
            .Where(gift => gift.Price is > 0 and <= 20 && gift.Type is PlainGift or SeekGift)
            .ToList();
        if (gifts.Count == 0) return;
        foreach (var player in Players)
        {
            var gift = gifts[Random.Next(gifts.Count)];
            if (player is not Resident && CreateThankYouOffer(player.Uid, gift.ID) is { } offer) levelInfo.Gift.Add(player.Uid, offer);
        }
    }

    /// <summary>
    /// Replaces an item that players have found. If the picture has too few items for a search word, the new item fits this word.
    /// </summary>
    private Item ReplaceItem(Item foundItem)
    {
        var missing = info.Stages.Skip(info.CurrentStage).SelectMany(stage => stage.Targets)
            .FirstOrDefault(target => info.Items.Values.Count(item => FitsTarget(item, target)) < target.Count - target.Finish);
        var newItem = new Item(foundItem)
        {
            Uuid = ++lastItemId,
            Id = missing is null ? PickLeastUsedPicture(info.Items.Values.Select(item => item.Id)) : PickPictureForWord(missing.KeyId),
            ChestTime = false,
            ChestMagnifier = false,
        };
        info.Items.Add(newItem.Uuid, newItem);
        return newItem;
    }

    private int PickPictureForWord(int keyWord)
    {
        var fitting = Pictures.FindAll(picture => picture.KeyWords?.Contains(keyWord) == true);
        return fitting[Random.Next(fitting.Count)].ID;
    }

    /// <summary>Returns the id of a random item picture from those that have been used least often.</summary>
    /// <param name="usedPictures">Ids of the pictures that are already in use.</param>
    private int PickLeastUsedPicture(IEnumerable<int> usedPictures)
    {
        var counts = usedPictures.CountBy(id => id).ToDictionary();
        var rarest = Pictures.GroupBy(picture => counts.GetValueOrDefault(picture.ID)).MinBy(group => group.Key)!.ToList();
        return rarest[Random.Next(rarest.Count)].ID;
    }

    private bool FitsTarget(Item item, Target target) =>
        Server.Tables.Get<TableFindSomethingPic>()?.Find(item.Id)?.KeyWords?.Contains(target.KeyId) == true;

    /// <summary>Returns the current search target that an item fits, or null if the item isn't needed.</summary>
    private Target? FindTarget(Item item) =>
        info.Stages[info.CurrentStage].Targets.FirstOrDefault(target => target.Finish < target.Count && FitsTarget(item, target));

    private Item? FindNeededItem() => info.Items.Values.FirstOrDefault(item => FindTarget(item) is not null);

    /// <summary>Restarts the timer after which a resident finds an item for the players.</summary>
    private void RestartHelpTimer()
    {
        helpTimer?.Stop();
        if (Players.FirstOrDefault(player => player is Resident) is not { } resident) return;
        helpTimer = RunAfter(patience + TimeSpan.FromMilliseconds(Math.Max(info.StartTimestamp - Clock.Milliseconds, 0)), () =>
        {
            if (CanSearch(resident) && FindNeededItem() is { } item) TryClickItem(resident, item.Uuid);
        });
    }

    private void UpdateResidentPatience(bool isWon) =>
        patience = isWon ? LongestPatience : patience - PatienceStep > ShortestPatience ? patience - PatienceStep : ShortestPatience;
}
