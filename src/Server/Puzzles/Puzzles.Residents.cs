using DefProto;
using EState = DefProto.EliminateDef.Types.EState;
using Good = DefProto.EliminateDef.Types.Goods;

namespace Server;

/// <summary>A resident as partner: fetches what fits the row, one thing at a time, and leaves some room for the player.</summary>
public sealed partial class Puzzles
{
    /// <summary>As fast as players run.</summary>
    private const float MateSpeed = 4;

    /// <summary>More kinds than this a resident does not begin.</summary>
    private const int MostBegun = 3;

    private static readonly TimeSpan BreathTime = TimeSpan.FromSeconds(0.4);

    /// <summary>Beside whoever the guide book leads there.</summary>
    private Vector3 AtTent() =>
        Server.Get<GuideBook>().PlaceOf(Kind) + new Vector3(Server.Random.NextSingle() - 1, 0, Server.Random.NextSingle() * 3 - 1.5f);

    private void PutResident(Puzzle puzzle)
    {
        if (puzzle.Hall is not { } hall) return;
        foreach (var side in puzzle.Sides)
        {
            if (side.Player is not Resident mate) continue;
            mate.Goal = null;
            mate.NextDecision = Server.Clock.Now + TimeSpan.FromSeconds(3);
            mate.Transform = StartOf(puzzle, mate);
            hall.Move(mate);
        }
    }

    private void HelpPlayers(Puzzle puzzle)
    {
        if (puzzle.State != EState.Srunning || puzzle.Hall is not { HasHumanPlayers: true }) return;
        foreach (var side in puzzle.Sides)
            if (side.Player is Resident mate) Help(puzzle, side, mate);
    }

    private void Help(Puzzle puzzle, PuzzleSide side, Resident mate)
    {
        if (mate.Goal is not null)
        {
            Server.Get<Residents>().Walk(mate);
            return;
        }
        if (Server.Clock.Now < mate.NextDecision) return;
        mate.Speed = MateSpeed;
        mate.NextDecision = Server.Clock.Now + BreathTime;
        if (side.Carried is { } carried)
        {
            if (Fits(puzzle, side, carried) > 0) Throw(puzzle, side);
        }
        else if (side.Wanted is { } wanted)
        {
            side.Wanted = null;
            if (TakeUp(puzzle, side, wanted.Uid)) Send(mate, Near(FindPlace(puzzle, mate, "Throw")));
        }
        else if (side.Pile.MaxBy(goods => Fits(puzzle, side, goods)) is { } best && Fits(puzzle, side, best) > 0)
        {
            side.Wanted = best;
            Send(mate, Near(FindPlace(puzzle, mate, "Pile")));
        }
    }

    /// <summary>Where one of the two comes in.</summary>
    private static PlayerTransform StartOf(Puzzle puzzle, Player player)
    {
        var place = FindPlace(puzzle, player, "Start");
        return new PlayerTransform { Position = place.Position, Rotation = place.Angles.Y };
    }

    private static Engine.Transform FindPlace(Puzzle puzzle, Player player, string name) =>
        puzzle.Hall!.Map.Find($"{(IsLeft(puzzle, player) ? "Left" : "Right")}/{name}").Transform;

    private Vector3 Near(Engine.Transform place) =>
        place.Position + new Vector3(Server.Random.NextSingle() - 0.5f, 0, Server.Random.NextSingle() * 2 - 1);

    /// <summary>With something to do on arrival, as without it residents look around for a while.</summary>
    private void Send(Resident mate, Vector3 goal) =>
        (mate.Goal, mate.Errand) = (goal, () => mate.NextDecision = Server.Clock.Now + BreathTime);

    /// <summary>How well something fits the row as it stands; 0 for what had better wait.</summary>
    private static int Fits(Puzzle puzzle, PuzzleSide side, Good goods)
    {
        var row = puzzle.Row.Concat(puzzle.Flying.Select(thrown => thrown.Goods)).ToList();
        var known = row.Count(other => other.Id == goods.Id) % Alike;
        if (known == Alike - 1) return 3;
        // The last places are the player's, as long as they have something to put there.
        if (row.Count >= Places - 2 && !puzzle.Other(side).IsDone) return 0;
        return known > 0 ? 2 : row.Select(other => other.Id).Distinct().Count() < MostBegun || puzzle.Other(side).IsDone ? 1 : 0;
    }
}
