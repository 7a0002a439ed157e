/*
 * Runs the rounds of a picture-search game. BeginRound creates a level, sends it whole and starts
 * the deadline; clicks then go through TryClickItem to CollectItem, which counts finished targets,
 * moves on through the stages and completes the level after the last one. Later changes reach
 * clients through PushUpdate, which copies from the shared info message, so info must be changed
 * before that call. A round ends in CompleteLevel or LoseLevel, and both stop the deadline before
 * they show the results.
 */
using DefProto;
using Google.Protobuf;
using State = DefProto.FindSomething.Types.State;

namespace Server;

/// <summary>A game in which players look for items in a picture. Each round is a level with several stages.</summary>
public sealed partial class SeekRoom : RematchRoom
{
    /// <summary>
    /// Milliseconds by which a wrong click moves the end of the level; negative, because PushUpdate
    /// adds it to the end time.
    /// </summary>
    private const int Penalty = -3000;
    private const int Bonus = 5000;
    private const int StageTime = 2000;
    private const int MagnifierCoolDown = 10000;

    /// <summary>Milliseconds during which clicks on items that were needed a moment ago aren't penalised.</summary>
    private const int ClickTolerance = 2000;

    /// <summary>Length of the countdown before a level.</summary>
    private static readonly TimeSpan StartTime = TimeSpan.FromSeconds(4);

    private readonly HashSet<long> playersChoosingGifts = [];
    private SCFindSomethingInfoPush info = new();
    /// <summary>
    /// Fires LoseLevel at the end time. Its delay is fixed once it runs, so RestartDeadline must
    /// replace it whenever EndTimestamp changes.
    /// </summary>
    private ServerClock.Timer? deadline;
    private long coolDownEnd;
    /// <summary>
    /// The target that was filled last and the time when that happened, or null if none has been.
    /// Only WasRecentlyNeeded reads it.
    /// </summary>
    private (FindSomething.Types.Stage.Types.Target Target, long Time)? completedTarget;
    /// <summary>
    /// Uid of the player who is moving the picture, or 0 if nobody is.
    /// </summary>
    private long draggingPlayerUid;

    protected override (string, IMessage)? ReturnToLobbyPush =>
        ("room.findsomething.next_push", new SCFindSomethingNextPush { IsBreak = true });

    protected override bool HasEnoughPlayers => Players.Count > 1;

    internal int Magnifiers => info.MagnifierCount;

    /// <summary>
    /// The start is inclusive and the end exclusive, so clicks during the countdown and at the very
    /// end time are refused.
    /// </summary>
    internal bool CanSearch(Player player) =>
        info.State == State.Running
            && Players.Contains(player)
            && Clock.Milliseconds >= info.StartTimestamp
            && Clock.Milliseconds < info.EndTimestamp;

    /// <summary>Handles a player's click on an item. A wrong click costs time. Returns false if the item isn't there any more.</summary>
    internal bool TryClickItem(Player player, long itemUuid)
    {
        // Two players may click the same item. The second click finds it gone from info.Items and
        // costs nothing.
        if (!CanSearch(player) || !info.Items.TryGetValue(itemUuid, out var item)) return false;
        if (FindTarget(item) is { } target) CollectItem(item, target);
        else if (!WasRecentlyNeeded(item)) PushUpdate(flush => flush.ClickWrongItem = itemUuid, Penalty);
        return true;
    }

    /// <summary>
    /// Uses a magnifier to show an item that is still needed. Returns the item's id, or null if the magnifier can't be used yet.
    /// </summary>
    internal long? UseMagnifier()
    {
        if (Clock.Milliseconds < coolDownEnd || FindNeededItem() is not { } item) return null;
        info.MagnifierCount--;
        // Must be set before PushUpdate, which sends this time to the clients.
        coolDownEnd = Clock.Milliseconds + MagnifierCoolDown;
        PushUpdate(flush => flush.MagnifierItemUid = item.Uuid);
        return item.Uuid;
    }

    internal void StartDragging(Player player)
    {
        // The first player to drag keeps the picture until StopDragging; requests from others are
        // ignored meanwhile.
        if (draggingPlayerUid == 0 && Players.Contains(player)) SetDraggingPlayer(player.Uid);
    }

    internal void DragPicture(Player player, float x)
    {
        // NaN and infinite positions are dropped instead of being passed on. The dragging player
        // is left out, as the position came from there.
        if (draggingPlayerUid == player.Uid && float.IsFinite(x))
            Push("room.findsomething.slideUpdate", new SCFindSomethingSlideUpdate { X = x }, except: player);
    }

    internal void StopDragging(Player player)
    {
        if (draggingPlayerUid == player.Uid) SetDraggingPlayer(0);
    }

    internal void EndGiftChoice(Player player)
    {
        // Remove returns false for a player with no open choice, so the push goes out once, when
        // the last player leaves the set.
        if (playersChoosingGifts.Remove(player.Uid) && playersChoosingGifts.Count == 0)
            Push("room.findsomething.giftend_push", new SCFindSomethingGiftEndPush());
    }

    protected override void PushVotes(IEnumerable<long> players) =>
        Push("room.findsomething.next_push", new SCFindSomethingNextPush { PlayerId = { players }, Agree = true });

    protected override void Begin() => BeginRound();

    protected override void OnJoined(Player player)
    {
        // A newcomer needs the whole level, because the later updates only name the items that
        // were removed or added.
        player.Push("room.findsomething.info_push", info);
        player.Push("room.findsomething.slide_push", new SCFindSomethingSlidePush { PlayerId = draggingPlayerUid });
    }

    protected override void OnLeft(Player player)
    {
        // Release what the player still holds. Otherwise nobody else could drag the picture, and
        // the others would wait for a gift choice that can't come.
        StopDragging(player);
        EndGiftChoice(player);
        info.Players.Remove(player.Uid);
        if (info.State is State.Win or State.Failed) OnPlayerLeftAfterRound();
    }

    /// <summary>
    /// The pattern doesn't match while completedTarget is null. For a target filled at 10000, a
    /// click at 11999 is still forgiven and one at 12000 is not.
    /// </summary>
    private bool WasRecentlyNeeded(FindSomething.Types.Item item) =>
        completedTarget is var (target, time) && Clock.Milliseconds < time + ClickTolerance && FitsTarget(item, target);

    private void SetDraggingPlayer(long uid)
    {
        draggingPlayerUid = uid;
        Push("room.findsomething.slide_push", new SCFindSomethingSlidePush { PlayerId = uid });
    }

    /// <summary>Starts the next level, or repeats the current one if it was lost.</summary>
    protected override void BeginRound()
    {
        playersChoosingGifts.Clear();
        coolDownEnd = 0;
        // This replaces the whole message, so the players have to be entered again before it is
        // sent.
        info = CreateLevel(Lobby.Level);
        info.Players.Add(Players.Select(player => player.Uid));
        Push("room.findsomething.info_push", info);
        RestartDeadline();
        RestartHelpTimer();
    }

    private void RestartDeadline()
    {
        // Without the stop, the old timer would still end the level at the former time. A penalty
        // can move the end into the past, in which case the delay is 0.
        deadline?.Stop();
        deadline = RunAfter(TimeSpan.FromMilliseconds(Math.Max(info.EndTimestamp - Clock.Milliseconds, 0)), LoseLevel);
    }

    internal override void OnOpponentsWon() => LoseLevel();

    private void LoseLevel()
    {
        // Both the deadline and an opponent's victory lead here, so the state check keeps a
        // finished round from being lost afterwards. A postponed defeat leaves the round running.
        if (info.State != State.Running || Lobby.Game.TryPostponeDefeat(Lobby)) return;
        info.State = State.Failed;
        deadline?.Stop();
        UpdateResidentPatience(isWon: false);
        DecideRankedMatch(isWon: false);
        PushUpdate(flush => flush.FailedFoundItem = FindNeededItem()?.Uuid ?? 0);
        // The lost level doesn't count: failing in level 5 gives a score of 4.
        ShowResults(Players.Select(player => new GameResult(player.Uid, Score: info.Level - 1)));
    }

    private void CollectItem(FindSomething.Types.Item item, FindSomething.Types.Stage.Types.Target target)
    {
        // Count the item first, because the checks for the target, the stage and the progress
        // below all read Finish.
        target.Finish++;
        info.Items.Remove(item.Uuid);
        if (target.Finish >= target.Count) completedTarget = (target, Clock.Milliseconds);
        if (item.ChestMagnifier) info.MagnifierCount++;
        var stage = info.Stages[info.CurrentStage];
        stage.IsFinish = stage.Targets.All(one => one.Finish >= one.Count);
        // Must be worked out before CurrentStage advances. With three stages, finishing index 2
        // wins the level, while finishing index 0 only moves on to index 1.
        var isLast = stage.IsFinish && info.CurrentStage == info.Stages.Count - 1;
        if (isLast) info.State = State.Win;
        else if (stage.IsFinish) info.CurrentStage++;
        var newItem = isLast ? null : ReplaceItem(item);
        // State and stage are already updated here, so clients receive them together with the
        // item. A time bonus is pointless after the last item and is left out then.
        PushUpdate(flush => (flush.RemoveItem, flush.FlushItem) = (item, newItem), item.ChestTime && !isLast ? Bonus : 0);
        // The share of all items in all stages that have been found, from 0 to 1: 6 of 24 gives
        // 0.25. The cast prevents an integer division.
        ShowProgressToOpponents(
            info.Stages.Sum(one => one.Targets.Sum(target => target.Finish))
                / (float)info.Stages.Sum(one => one.Targets.Sum(target => target.Count)));
        RestartHelpTimer();
        if (isLast) CompleteLevel();
        // Clients stop the clock for two seconds to announce the next stage, so extend the level by the same time.
        else if (stage.IsFinish) ExtendLevelTime(StageTime);
    }

    private void CompleteLevel()
    {
        deadline?.Stop();
        UpdateResidentPatience(isWon: true);
        Lobby.AdvanceLevel();
        DecideRankedMatch(isWon: true);
        // AdvanceLevel has changed the lobby's level by now, but info still describes the level
        // that was just won.
        ShowResults(Players.Select(player => new GameResult(player.Uid, Rank: 1, Score: info.Level)));
        playersChoosingGifts.UnionWith(info.Gift.Keys);
        // Ends the choice for players who haven't decided in time. For the others EndGiftChoice
        // does nothing.
        if (playersChoosingGifts.Count > 0) RunAfter(GiftTime, () => { foreach (var player in Players.ToList()) EndGiftChoice(player); });
    }

    private void ExtendLevelTime(int milliseconds)
    {
        info.EndTimestamp += milliseconds;
        RestartDeadline();
    }

    /// <summary>Sends the current state of the level to all players, together with what has just happened.</summary>
    private void PushUpdate(Action<SCFindSomethingFlushPush> addEvent, int timeChange = 0)
    {
        // Comes before the message is filled, so that EndTimestamp already includes the change
        // that CountDownOffset reports.
        if (timeChange != 0) ExtendLevelTime(timeChange);
        var flush = new SCFindSomethingFlushPush
        {
            CurrentStage = info.CurrentStage,
            Stages = { info.Stages },
            EndTimestamp = info.EndTimestamp,
            State = info.State,
            MagnifierCount = info.MagnifierCount,
            MagnifierCoolDownTs = coolDownEnd,
            CountDownOffset = timeChange,
            Gift = { info.Gift },
        };
        addEvent(flush);
        Push("room.findsomething.flush_push", flush);
    }
}
