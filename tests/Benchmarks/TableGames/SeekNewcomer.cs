/*
 * Plays the hidden-object game for a simulated player, who clicks on objects that the current
 * stage still asks for. A full push replaces the stored state, and flush pushes then change it
 * piece by piece. The thinking time and the choice of object both depend on FindWantedItems, which
 * compares the keywords of each picture with the open targets. Finds are counted per level for the
 * final printout.
 */
using Client;
using DefProto;
using State = DefProto.FindSomething.Types.State;

namespace Benchmarks.TableGames;

/// <summary>A simulated new player in the hidden-object game, who sometimes clicks on the wrong thing.</summary>
internal sealed class SeekNewcomer : Newcomer
{
    /// <summary>Average time that the new player spends looking at each object, in seconds.</summary>
    private const double SecondsPerObject = 0.2;

    /// <summary>
    /// Keywords by picture ID from the game's own table. IDs must be unique there, or building the
    /// dictionary fails.
    /// </summary>
    private readonly Dictionary<int, int[]> keywordsByPicture;
    private SCFindSomethingInfoPush info = new();
    private readonly List<string> levelResults = [];
    private int foundByPlayer;
    private int foundInTotal;

    public SeekNewcomer() : base(SubGameType.FindSomething)
    {
        var table = Path.Combine(Gallery.Stage.ContentFolder, "GameRes/Table/FindSomethingPic.json");
        keywordsByPicture = System.Text.Json.JsonSerializer.Deserialize<List<Picture>>(File.ReadAllText(table))!
            .ToDictionary(picture => picture.ID, picture => picture.KeyWords);
        AddPushHandler<SCFindSomethingInfoPush>("room.findsomething.info_push", push => info = push);
        AddPushHandler<SCFindSomethingFlushPush>("room.findsomething.flush_push", push =>
        {
            // A flush push can take away one object and bring in another, and either may be
            // absent.
            if (push.RemoveItem is { } removed)
            {
                info.Items.Remove(removed.Uuid);
                // This counts the finds of all players, while foundByPlayer counts only the
                // newcomer's own clicks.
                foundInTotal++;
            }
            if (push.FlushItem is { } fresh) info.Items[fresh.Uuid] = fresh;
            (info.CurrentStage, info.State) = (push.CurrentStage, push.State);
            // The stages are a repeated field without a setter, so its contents are exchanged.
            info.Stages.Clear();
            info.Stages.Add(push.Stages);
        });
    }

    protected override bool IsRunning => info.State == State.Running && Now * 1000 >= info.StartTimestamp;

    /// <summary>
    /// There are no turns, so the thinking time alone sets the pace: 1.5 s plus an exponentially
    /// distributed search time. With 60 objects, 3 of them wanted, the search takes 0.2 * 60 / 3 =
    /// 4 s on average.
    /// </summary>
    protected override bool CanAct => true;

    /// <summary>The fewer wanted objects the picture contains, the longer the player takes to find one.</summary>
    protected override double ThinkingTime =>
        1.5 - Math.Log(1 - Random.NextDouble()) * SecondsPerObject * info.Items.Count / Math.Max(FindWantedItems().Count, 1);

    protected override double Result => info.State == State.Win ? 1 : 0;

    protected override void TakeNextAction()
    {
        var wanted = FindWantedItems();
        // Without a wanted object there is no click, and the base class tries again after another
        // thinking time.
        if (wanted.Count == 0) return;
        // One click in twelve goes to a random object from the whole picture and isn't counted as
        // a find.
        var isWrong = Random.Next(12) == 0;
        var item = isWrong ? info.Items.Keys.ElementAt(Random.Next(info.Items.Count)) : wanted[Random.Next(wanted.Count)];
        if (!isWrong) foundByPlayer++;
        SendRequest<SCFindSomethingClick>("room.findsomething.click", new CSFindSomethingClick { ItemUuid = item });
    }

    protected override void RequestNextRound()
    {
        // The level and its result must be noted before the request, since the next push replaces
        // them.
        levelResults.Add($"{info.Level}{(info.State == State.Win ? "" : " lost")} {foundByPlayer}/{foundInTotal}");
        (foundByPlayer, foundInTotal) = (0, 0);
        SendRequest<SCFindSomethingNext>("room.findsomething.next", new CSFindSomethingNext { Agree = true });
    }

    /// <summary>Lists how many objects the new player found in each level, and how many all players found together.</summary>
    public override string ToString() => string.Join(", ", levelResults.Take(24));

    private List<long> FindWantedItems()
    {
        var openKeywords = info.Stages[info.CurrentStage].Targets.Where(target => target.Finish < target.Count)
            .Select(target => target.KeyId)
            .ToList();
        // An object is wanted if at least one of its picture's keywords belongs to an unfinished
        // target. Its picture must be in the table, or the lookup fails.
        return [.. info.Items.Values.Where(item => keywordsByPicture[item.Id].Any(openKeywords.Contains)).Select(item => item.Uuid)];
    }

    private sealed record Picture(int ID, int[] KeyWords);
}
