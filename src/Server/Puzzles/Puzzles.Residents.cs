using DefProto;
using EState = DefProto.EliminateDef.Types.EState;
using Good = DefProto.EliminateDef.Types.Goods;

namespace Server;

/// <summary>Lets residents play the matching puzzle as a player's teammate.</summary>
public sealed partial class Puzzles
{
    /// <summary>Speed of residents during a puzzle, in units per second. Players walk at the same speed.</summary>
    private const float ResidentSpeed = 4;

    /// <summary>A resident adds a new kind of item only while the row has fewer kinds than this.</summary>
    private const int MaxKindsInRow = 3;

    private static readonly TimeSpan ActionPause = TimeSpan.FromSeconds(0.4);

    /// <summary>Returns a random place near the puzzle's tent, where residents wait for players.</summary>
    private Vector3 PickPlaceAtTent() =>
        Server.Get<GuideBook>().GetRidePosition(Kind)
            + new Vector3(Server.Random.NextSingle() - 1, 0, Server.Random.NextSingle() * 3 - 1.5f);

    private void PlaceResidentAtStart(Puzzle puzzle)
    {
        if (puzzle.Hall is not { } hall) return;
        foreach (var side in puzzle.Sides)
        {
            if (side.Player is not Resident resident) continue;
            resident.Goal = null;
            resident.NextDecision = Server.Clock.Now + TimeSpan.FromSeconds(3);
            resident.Transform = GetStartTransform(puzzle, resident);
            hall.MarkMoved(resident);
        }
    }

    private void PlayAsResidents(Puzzle puzzle)
    {
        if (puzzle.State != EState.Srunning || puzzle.Hall is not { HasHumanPlayers: true }) return;
        foreach (var side in puzzle.Sides)
            if (side.Player is Resident resident) PlayAsResident(puzzle, side, resident);
    }

    private void PlayAsResident(Puzzle puzzle, PuzzleSide side, Resident resident)
    {
        if (resident.Goal is not null)
        {
            Server.Get<Residents>().MoveOneStep(resident);
            return;
        }
        if (Server.Clock.Now < resident.NextDecision) return;
        resident.Speed = ResidentSpeed;
        resident.NextDecision = Server.Clock.Now + ActionPause;
        if (side.CarriedItem is { } carried)
        {
            if (RateItem(puzzle, side, carried) > 0) TryThrowItem(puzzle, side);
        }
        else if (side.TargetItem is { } wanted)
        {
            side.TargetItem = null;
            if (TryPickUpItem(puzzle, side, wanted.Uid)) SendToPlace(resident, PickPlaceNear(FindPlaceInHall(puzzle, resident, "Throw")));
        }
        else if (side.Pile.MaxBy(goods => RateItem(puzzle, side, goods)) is { } best && RateItem(puzzle, side, best) > 0)
        {
            side.TargetItem = best;
            SendToPlace(resident, PickPlaceNear(FindPlaceInHall(puzzle, resident, "Pile")));
        }
    }

    /// <summary>Returns where a player stands at the start of a level.</summary>
    private static PlayerTransform GetStartTransform(Puzzle puzzle, Player player)
    {
        var place = FindPlaceInHall(puzzle, player, "Start");
        return new PlayerTransform { Position = place.Position, Rotation = place.Angles.Y };
    }

    private static Engine.Transform FindPlaceInHall(Puzzle puzzle, Player player, string placeName) =>
        puzzle.Hall!.Map.FindObject($"{(IsOnLeftSide(puzzle, player) ? "Left" : "Right")}/{placeName}").Transform;

    private Vector3 PickPlaceNear(Engine.Transform place) =>
        place.Position + new Vector3(Server.Random.NextSingle() - 0.5f, 0, Server.Random.NextSingle() * 2 - 1);

    /// <summary>Sends a resident to a place in the puzzle's scene, where they soon continue to play.</summary>
    private void SendToPlace(Resident resident, Vector3 goal) =>
        (resident.Goal, resident.Errand) = (goal, () => resident.NextDecision = Server.Clock.Now + ActionPause);

    /// <summary>Returns how well an item fits the current row. Residents don't throw items that are rated 0.</summary>
    private static int RateItem(Puzzle puzzle, PuzzleSide side, Good goods)
    {
        var row = puzzle.Row.Concat(puzzle.FlyingItems.Select(thrown => thrown.Goods)).ToList();
        var known = row.Count(other => other.Id == goods.Id) % MatchSize;
        if (known == MatchSize - 1) return 3;
        // Keep the last two places in the row free for the player, unless they have no items left.
        if (row.Count >= RowLength - 2 && !puzzle.GetOtherSide(side).HasNoItemsLeft) return 0;
        return known > 0 ? 2 : row.Select(other => other.Id).Distinct().Count() < MaxKindsInRow || puzzle.GetOtherSide(side).HasNoItemsLeft
            ? 1 : 0;
    }
}
