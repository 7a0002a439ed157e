using DefProto;
using Tables;
using EAction = DefProto.EliminateDef.Types.EAction;
using EState = DefProto.EliminateDef.Types.EState;
using Good = DefProto.EliminateDef.Types.Goods;

namespace Server;

/// <summary>The puzzle itself: what is thrown into the middle stands there in a row, and three alike vanish. A full row is lost.</summary>
public sealed partial class Puzzles
{
    private const int Alike = 3;

    /// <summary>The halls have so many places in the middle.</summary>
    private const int Places = 7;

    /// <summary>The clients show half a second of the throw before anything flies.</summary>
    private static readonly TimeSpan ThrowTime = TimeSpan.FromSeconds(1.3);

    /// <summary>So long three alike are seen together.</summary>
    private static readonly TimeSpan AdmireTime = TimeSpan.FromSeconds(0.5);

    /// <summary>The server may be late by so much.</summary>
    private static readonly TimeSpan Margin = TimeSpan.FromSeconds(0.1);
    private static readonly Refusal NotThere = new("OBE-631", "the item does not lie there any more");
    private static readonly Refusal NoRoom = new("OBE-632", "there is no room in the middle");

    private long lastGoods;

    [Route("room.eliminate.pickup")]
    public Answer<SCEliminatePickup> PickUp(Player player, Scene scene, CSEliminatePickup request)
    {
        if (Find(player) is not { State: EState.Srunning } puzzle || puzzle.Hall != scene) return NoPuzzle;
        return TakeUp(puzzle, puzzle.Find(player)!, request.Goods?.Uid ?? 0)
            ? new SCEliminatePickup { GoodsUid = request.Goods!.Uid }
            : NotThere;
    }

    [Route("room.eliminate.throw")]
    public Answer<SCEliminateThrow> Throw(Player player, Scene scene, CSEliminateThrow request)
    {
        if (Find(player) is not { State: EState.Srunning } puzzle || puzzle.Hall != scene) return NoPuzzle;
        return Throw(puzzle, puzzle.Find(player)!) ? new SCEliminateThrow() : NoRoom;
    }

    /// <summary>Lays out a level: each kind three times or more, by chance on both sides.</summary>
    private void Deal(Puzzle puzzle, int level)
    {
        var row = Levels[Math.Clamp(level, 1, Levels.Count) - 1];
        var kinds = Server.Tables.Get<TableEliminateModel>()!.Rows.Select(kind => kind.ID).ToArray();
        Server.Random.Shuffle(kinds);
        var goods = Enumerable.Range(0, row.GoodsCount / Alike * Alike)
            .Select(number => new Good { Uid = ++lastGoods, Id = kinds[number / Alike % Math.Min(row.GoodsTypeCount, kinds.Length)] })
            .ToArray();
        Server.Random.Shuffle(goods);
        (puzzle.Level, puzzle.State) = (row.ID, EState.Srunning);
        puzzle.Row.Clear();
        puzzle.Flying.Clear();
        for (var i = 0; i < puzzle.Sides.Length; i++)
        {
            var side = puzzle.Sides[i];
            side.Carried = side.Wanted = null;
            side.Pile.Clear();
            side.Pile.AddRange(goods.Where((_, number) => number % puzzle.Sides.Length == i));
        }
    }

    private void Push(Puzzle puzzle, params IEnumerable<int> removed) =>
        puzzle.Hall!.Push("room.eliminate.info_push", puzzle.Describe(Levels.Count, removed));

    private static bool TakeUp(Puzzle puzzle, PuzzleSide side, long uid)
    {
        if (side.Carried is not null || puzzle.Sides.FirstOrDefault(one => one.Pile.Exists(lying => lying.Uid == uid)) is not { } owner)
            return false;
        side.Carried = owner.Pile.Find(lying => lying.Uid == uid);
        owner.Pile.Remove(side.Carried!);
        puzzle.Hall!.Push(
            "room.eliminate.action_push",
            new SCEliminateActionPush { PlayerId = side.Player.Uid, Action = EAction.ApickUp, Goods = side.Carried });
        return true;
    }

    private bool Throw(Puzzle puzzle, PuzzleSide side)
    {
        var landing = Server.Clock.Now + ThrowTime;
        var place = FindPlace(puzzle, landing);
        if (side.Carried is not { } goods || place >= Places) return false;
        side.Carried = null;
        puzzle.Flying.Enqueue((goods, landing));
        puzzle.Hall!.Push("room.eliminate.action_push", new SCEliminateActionPush
        {
            PlayerId = side.Player.Uid,
            Action = EAction.Athrow,
            Goods = goods,
            CheckListIndex = place,
            ActionEndTimestamp = Server.Clock.Milliseconds + (long)ThrowTime.TotalMilliseconds,
        });
        Server.Clock.After(ThrowTime, () =>
        {
            // The next level may have begun, or nobody is there any more.
            var isAwaited = puzzles.Contains(puzzle) && puzzle.State == EState.Srunning;
            if (isAwaited && puzzle.Flying.Any(thrown => thrown.Goods == goods)) Land(puzzle);
        });
        return true;
    }

    /// <summary>Where something will stand that lands then: three alike that are together by now have vanished, and made room.</summary>
    private static int FindPlace(Puzzle puzzle, DateTimeOffset landing)
    {
        var vanished = puzzle.Row.Concat(
                puzzle.Flying.Where(thrown => thrown.Landing + AdmireTime + Margin < landing).Select(thrown => thrown.Goods))
            .GroupBy(goods => goods.Id)
            .Count(kind => kind.Count() >= Alike);
        return puzzle.Row.Count + puzzle.Flying.Count - vanished * Alike;
    }

    private void Land(Puzzle puzzle)
    {
        var goods = puzzle.Flying.Dequeue().Goods;
        puzzle.Row.Add(goods);
        var isTriple = puzzle.Row.Count(other => other.Id == goods.Id) == Alike;
        if (puzzle.Row.Count == Places && !HasTriple(puzzle)) puzzle.State = EState.Sfailed;
        Push(puzzle);
        if (isTriple) Server.Clock.After(AdmireTime, () =>
        {
            if (puzzles.Contains(puzzle) && puzzle.Row.Contains(goods)) Clear(puzzle, goods.Id);
        });
    }

    private static bool HasTriple(Puzzle puzzle) => puzzle.Row.GroupBy(goods => goods.Id).Any(kind => kind.Count() >= Alike);

    private void Clear(Puzzle puzzle, int kind)
    {
        // Clients look the places up in the row that they were told last.
        var removed = Enumerable.Range(0, puzzle.Row.Count).Where(place => puzzle.Row[place].Id == kind).Take(Alike).ToArray();
        for (var i = removed.Length - 1; i >= 0; i--) puzzle.Row.RemoveAt(removed[i]);
        if (puzzle.Row.Count == 0 && puzzle.Flying.Count == 0 && puzzle.Sides.All(side => side.IsDone)) Win(puzzle);
        Push(puzzle, removed);
    }

    private void Win(Puzzle puzzle)
    {
        puzzle.State = EState.Ssuccess;
        Server.Get<LuckyBags>().Ride(puzzle.Sides[0].Player, puzzle.Sides[1].Player, Kind);
        var next = Math.Min(puzzle.Level + 1, Levels.Count);
        foreach (var side in puzzle.Sides)
        {
            if (side.Reached >= next) continue;
            side.Reached = next;
            if (side.Player is not Resident) Server.Accounts.Save(side.Player.Uid, Progress, new LevelProgress { Level = next });
        }
    }
}
