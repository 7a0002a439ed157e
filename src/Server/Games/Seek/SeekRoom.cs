using DefProto;
using Google.Protobuf;
using State = DefProto.FindSomething.Types.State;

namespace Server;

/// <summary>One party at seeking: a level with its stages, then the next one.</summary>
public sealed partial class SeekRoom : RematchRoom
{
    private const int Penalty = -3000;
    private const int Bonus = 5000;
    private const int StageTime = 2000;
    private const int CoolDown = 10000;

    /// <summary>
    /// For so long somebody else may still press another of a kind of which the last has just been found: on a slow line the news and
    /// the press take half of it.
    /// </summary>
    private const int Lateness = 2000;

    /// <summary>Time for the 3, 2, 1.</summary>
    private static readonly TimeSpan StartTime = TimeSpan.FromSeconds(4);

    private readonly HashSet<long> choosing = [];
    private SCFindSomethingInfoPush info = new();
    private ServerClock.Timer? deadline;
    private long coolDownEnd;
    private (FindSomething.Types.Stage.Types.Target Target, long Time)? lastOfKind;
    private long slider;

    protected override (string, IMessage)? Farewell => ("room.findsomething.next_push", new SCFindSomethingNextPush { IsBreak = true });

    protected override bool CanPlayOn => Players.Count > 1;

    internal int Magnifiers => info.MagnifierCount;

    internal bool CanSearch(Player player) =>
        info.State == State.Running
            && Players.Contains(player)
            && Clock.Milliseconds >= info.StartTimestamp
            && Clock.Milliseconds < info.EndTimestamp;

    /// <summary>A player believes that something is sought; false when it isn't there any more.</summary>
    internal bool Pick(Player player, long uuid)
    {
        if (!CanSearch(player) || !info.Items.TryGetValue(uuid, out var item)) return false;
        if (FindTarget(item) is { } target) Take(item, target);
        else if (!WasSought(item)) Tell(flush => flush.ClickWrongItem = uuid, Penalty);
        return true;
    }

    /// <summary>Shows something that is sought; none while the glass cools down.</summary>
    internal long? Magnify()
    {
        if (Clock.Milliseconds < coolDownEnd || FindSought() is not { } item) return null;
        info.MagnifierCount--;
        coolDownEnd = Clock.Milliseconds + CoolDown;
        Tell(flush => flush.MagnifierItemUid = item.Uuid);
        return item.Uuid;
    }

    internal void TakeSlide(Player player)
    {
        if (slider == 0 && Players.Contains(player)) GiveSlide(player.Uid);
    }

    internal void Slide(Player player, float x)
    {
        if (slider == player.Uid && float.IsFinite(x))
            Push("room.findsomething.slideUpdate", new SCFindSomethingSlideUpdate { X = x }, except: player);
    }

    internal void FreeSlide(Player player)
    {
        if (slider == player.Uid) GiveSlide(0);
    }

    internal void EndGift(Player player)
    {
        if (choosing.Remove(player.Uid) && choosing.Count == 0) Push("room.findsomething.giftend_push", new SCFindSomethingGiftEndPush());
    }

    protected override void TellAgreed(IEnumerable<long> players) =>
        Push("room.findsomething.next_push", new SCFindSomethingNextPush { PlayerId = { players }, Agree = true });

    protected override void Begin() => BeginRound();

    protected override void OnCame(Player player)
    {
        player.Push("room.findsomething.info_push", info);
        player.Push("room.findsomething.slide_push", new SCFindSomethingSlidePush { PlayerId = slider });
    }

    protected override void OnLeft(Player player)
    {
        FreeSlide(player);
        EndGift(player);
        info.Players.Remove(player.Uid);
        if (info.State is State.Win or State.Failed) GoOnWithoutThem();
    }

    private bool WasSought(FindSomething.Types.Item item) =>
        lastOfKind is var (target, time) && Clock.Milliseconds < time + Lateness && Fits(item, target);

    private void GiveSlide(long uid)
    {
        slider = uid;
        Push("room.findsomething.slide_push", new SCFindSomethingSlidePush { PlayerId = uid });
    }

    /// <summary>The next level, or the lost one again.</summary>
    protected override void BeginRound()
    {
        choosing.Clear();
        coolDownEnd = 0;
        info = LayOut(Lobby.Level);
        info.Players.Add(Players.Select(player => player.Uid));
        Push("room.findsomething.info_push", info);
        WaitForEnd();
        WaitToHelp();
    }

    private void WaitForEnd()
    {
        deadline?.Stop();
        deadline = After(TimeSpan.FromMilliseconds(Math.Max(info.EndTimestamp - Clock.Milliseconds, 0)), Fail);
    }

    internal override void Lose() => Fail();

    private void Fail()
    {
        if (info.State != State.Running || Lobby.Game.TryWait(Lobby)) return;
        info.State = State.Failed;
        deadline?.Stop();
        Learn(isWon: false);
        Decide(isWon: false);
        Tell(flush => flush.FailedFoundItem = FindSought()?.Uuid ?? 0);
        Settle(Players.Select(player => new GameResult(player.Uid, Score: info.Level - 1)));
    }

    private void Take(FindSomething.Types.Item item, FindSomething.Types.Stage.Types.Target target)
    {
        target.Finish++;
        info.Items.Remove(item.Uuid);
        if (target.Finish >= target.Count) lastOfKind = (target, Clock.Milliseconds);
        if (item.ChestMagnifier) info.MagnifierCount++;
        var stage = info.Stages[info.CurrentStage];
        stage.IsFinish = stage.Targets.All(one => one.Finish >= one.Count);
        var isLast = stage.IsFinish && info.CurrentStage == info.Stages.Count - 1;
        if (isLast) info.State = State.Win;
        else if (stage.IsFinish) info.CurrentStage++;
        var fresh = isLast ? null : Refill(item);
        Tell(flush => (flush.RemoveItem, flush.FlushItem) = (item, fresh), item.ChestTime && !isLast ? Bonus : 0);
        ShowProgress(
            info.Stages.Sum(one => one.Targets.Sum(target => target.Finish))
                / (float)info.Stages.Sum(one => one.Targets.Sum(target => target.Count)));
        WaitToHelp();
        if (isLast) Win();
        // The clock of the players stands still while the next stage is announced.
        else if (stage.IsFinish) Prolong(StageTime);
    }

    private void Win()
    {
        deadline?.Stop();
        Learn(isWon: true);
        Lobby.WinLevel();
        Decide(isWon: true);
        Settle(Players.Select(player => new GameResult(player.Uid, Rank: 1, Score: info.Level)));
        choosing.UnionWith(info.Gift.Keys);
        if (choosing.Count > 0) After(GiftTime, () => { foreach (var player in Players.ToList()) EndGift(player); });
    }

    private void Prolong(int milliseconds)
    {
        info.EndTimestamp += milliseconds;
        WaitForEnd();
    }

    /// <summary>Tells everybody how the level stands now, and what has just happened.</summary>
    private void Tell(Action<SCFindSomethingFlushPush> what, int offset = 0)
    {
        if (offset != 0) Prolong(offset);
        var flush = new SCFindSomethingFlushPush
        {
            CurrentStage = info.CurrentStage,
            Stages = { info.Stages },
            EndTimestamp = info.EndTimestamp,
            State = info.State,
            MagnifierCount = info.MagnifierCount,
            MagnifierCoolDownTs = coolDownEnd,
            CountDownOffset = offset,
            Gift = { info.Gift },
        };
        what(flush);
        Push("room.findsomething.flush_push", flush);
    }
}
