using DefProto;
using Tables;
using EAction = DefProto.EliminateDef.Types.EAction;
using EState = DefProto.EliminateDef.Types.EState;
using Good = DefProto.EliminateDef.Types.Goods;

namespace Server;

/// <summary>
/// The rules of the matching puzzle. Players throw items into a row, where three identical ones disappear. The game is lost if the row
/// fills up.
/// </summary>
public sealed partial class Puzzles
{
    private const int MatchSize = 3;

    /// <summary>Maximum number of items in the puzzle's row.</summary>
    private const int RowLength = 7;

    /// <summary>Time from the start of a throw until the item lands, including half a second for the player's arm movement.</summary>
    private static readonly TimeSpan ThrowTime = TimeSpan.FromSeconds(1.3);

    /// <summary>How long three identical items stay visible before they disappear.</summary>
    private static readonly TimeSpan MatchDisplayTime = TimeSpan.FromSeconds(0.5);

    /// <summary>Allows for late timers when the server predicts where an item will land.</summary>
    private static readonly TimeSpan TimerTolerance = TimeSpan.FromSeconds(0.1);
    private static readonly Refusal NotThere = new("OBE-631", "the item does not lie there any more");
    private static readonly Refusal NoRoom = new("OBE-632", "there is no room in the middle");

    private long lastItemUid;

    [Route("room.eliminate.pickup")]
    public Answer<SCEliminatePickup> PickUpItem(Player player, Scene scene, CSEliminatePickup request)
    {
        if (FindPuzzle(player) is not { State: EState.Srunning } puzzle || puzzle.Hall != scene) return NoPuzzle;
        return TryPickUpItem(puzzle, puzzle.FindSide(player)!, request.Goods?.Uid ?? 0)
            ? new SCEliminatePickup { GoodsUid = request.Goods!.Uid }
            : NotThere;
    }

    [Route("room.eliminate.throw")]
    public Answer<SCEliminateThrow> ThrowItem(Player player, Scene scene, CSEliminateThrow request)
    {
        if (FindPuzzle(player) is not { State: EState.Srunning } puzzle || puzzle.Hall != scene) return NoPuzzle;
        return TryThrowItem(puzzle, puzzle.FindSide(player)!) ? new SCEliminateThrow() : NoRoom;
    }

    /// <summary>Sets up a level. The number of items of each kind is a multiple of three, so that all of them can be cleared.</summary>
    private void SetUpLevel(Puzzle puzzle, int level)
    {
        var row = Levels[Math.Clamp(level, 1, Levels.Count) - 1];
        var kinds = Server.Tables.Get<TableEliminateModel>()!.Rows.Select(kind => kind.ID).ToArray();
        Server.Random.Shuffle(kinds);
        var goods = Enumerable.Range(0, row.GoodsCount / MatchSize * MatchSize)
            .Select(number => new Good { Uid = ++lastItemUid, Id = kinds[number / MatchSize % Math.Min(row.GoodsTypeCount, kinds.Length)] })
            .ToArray();
        Server.Random.Shuffle(goods);
        (puzzle.Level, puzzle.State) = (row.ID, EState.Srunning);
        puzzle.Row.Clear();
        puzzle.FlyingItems.Clear();
        for (var i = 0; i < puzzle.Sides.Length; i++)
        {
            var side = puzzle.Sides[i];
            side.CarriedItem = side.TargetItem = null;
            side.Pile.Clear();
            side.Pile.AddRange(goods.Where((_, number) => number % puzzle.Sides.Length == i));
        }
    }

    private void PushState(Puzzle puzzle, params IEnumerable<int> removedPlaces) =>
        puzzle.Hall!.Push("room.eliminate.info_push", puzzle.CreateInfoPush(Levels.Count, removedPlaces));

    private static bool TryPickUpItem(Puzzle puzzle, PuzzleSide side, long itemUid)
    {
        if (side.CarriedItem is not null
            || puzzle.Sides.FirstOrDefault(pileSide => pileSide.Pile.Exists(lying => lying.Uid == itemUid)) is not { } owner)
            return false;
        side.CarriedItem = owner.Pile.Find(lying => lying.Uid == itemUid);
        owner.Pile.Remove(side.CarriedItem!);
        puzzle.Hall!.Push(
            "room.eliminate.action_push",
            new SCEliminateActionPush { PlayerId = side.Player.Uid, Action = EAction.ApickUp, Goods = side.CarriedItem });
        return true;
    }

    private bool TryThrowItem(Puzzle puzzle, PuzzleSide side)
    {
        var landing = Server.Clock.Now + ThrowTime;
        var place = PredictLandingPlace(puzzle, landing);
        if (side.CarriedItem is not { } goods || place >= RowLength) return false;
        side.CarriedItem = null;
        puzzle.FlyingItems.Enqueue((goods, landing));
        puzzle.Hall!.Push("room.eliminate.action_push", new SCEliminateActionPush
        {
            PlayerId = side.Player.Uid,
            Action = EAction.Athrow,
            Goods = goods,
            CheckListIndex = place,
            ActionEndTimestamp = Server.Clock.Milliseconds + (long)ThrowTime.TotalMilliseconds,
        });
        Server.Clock.RunAfter(ThrowTime, () =>
        {
            // While the item was in the air, the players may have left or started the next level.
            var isAwaited = puzzles.Contains(puzzle) && puzzle.State == EState.Srunning;
            if (isAwaited && puzzle.FlyingItems.Any(thrown => thrown.Goods == goods)) AddLandedItem(puzzle);
        });
        return true;
    }

    /// <summary>Predicts the place in the row where an item will land. Items that will have disappeared by then don't count.</summary>
    private static int PredictLandingPlace(Puzzle puzzle, DateTimeOffset landingTime)
    {
        var vanished = puzzle.Row.Concat(
                puzzle.FlyingItems.Where(thrown => thrown.Landing + MatchDisplayTime + TimerTolerance < landingTime)
                    .Select(thrown => thrown.Goods))
            .GroupBy(goods => goods.Id)
            .Count(kind => kind.Count() >= MatchSize);
        return puzzle.Row.Count + puzzle.FlyingItems.Count - vanished * MatchSize;
    }

    private void AddLandedItem(Puzzle puzzle)
    {
        var goods = puzzle.FlyingItems.Dequeue().Goods;
        puzzle.Row.Add(goods);
        var isTriple = puzzle.Row.Count(other => other.Id == goods.Id) == MatchSize;
        if (puzzle.Row.Count == RowLength && !HasMatch(puzzle)) puzzle.State = EState.Sfailed;
        PushState(puzzle);
        if (isTriple) Server.Clock.RunAfter(MatchDisplayTime, () =>
        {
            if (puzzles.Contains(puzzle) && puzzle.Row.Contains(goods)) RemoveMatch(puzzle, goods.Id);
        });
    }

    private static bool HasMatch(Puzzle puzzle) => puzzle.Row.GroupBy(goods => goods.Id).Any(kind => kind.Count() >= MatchSize);

    private void RemoveMatch(Puzzle puzzle, int itemKind)
    {
        // Find the places before removing the items, because clients need the items' positions in the old row.
        var removed = Enumerable.Range(0, puzzle.Row.Count).Where(place => puzzle.Row[place].Id == itemKind).Take(MatchSize).ToArray();
        for (var i = removed.Length - 1; i >= 0; i--) puzzle.Row.RemoveAt(removed[i]);
        if (puzzle.Row.Count == 0 && puzzle.FlyingItems.Count == 0 && puzzle.Sides.All(side => side.HasNoItemsLeft)) CompleteLevel(puzzle);
        PushState(puzzle, removed);
    }

    private void CompleteLevel(Puzzle puzzle)
    {
        puzzle.State = EState.Ssuccess;
        Server.Get<LuckyBags>().AddRidePoints(puzzle.Sides[0].Player, puzzle.Sides[1].Player, Kind);
        var next = Math.Min(puzzle.Level + 1, Levels.Count);
        foreach (var side in puzzle.Sides)
        {
            if (side.HighestLevel >= next) continue;
            side.HighestLevel = next;
            if (side.Player is not Resident) Server.Accounts.Save(side.Player.Uid, LevelKey, new LevelProgress { Level = next });
        }
    }
}
