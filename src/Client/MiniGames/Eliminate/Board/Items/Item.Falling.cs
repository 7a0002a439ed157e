using System.Collections;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.System;

namespace Mellowfig.Scripts.Items;

/// <summary>Makes pieces fall: straight down, sideways past obstacles, and through teleports.</summary>
public abstract partial class Item
{
    private const float Speed = 10;
    private const float ShortestWay = 0.2f;
    private const float NextStop = 0.9f;
    private const float Claim = 0.5f;
    private const float SoundWay = 0.5f;
    private const float LookFrom = 0.5f;
    private const float LookTo = 0.9f;
    private const float HalfBody = 0.3f;
    private const float JumpWay = 2;

    private int fallingID;

    /// <summary>Whether the piece has a new, lower square, but hasn't started to fall there yet.</summary>
    public bool needFall { get; internal set; }

    public bool falling { get; private set; }

    internal Square? previousSquare { get; private set; }

    private Vector2 Place => Square.DropZ(Transform.Position);

    /// <summary>Assigns a lower square to the piece and lets it fall there.</summary>
    public void ReplaceCurrentSquareToFalling(Square lowerSquare)
    {
        var left = square;
        previousSquare = left;
        square = lowerSquare;
        needFall = true;
        lowerSquare.Item = this;
        if (left?.Item == this) left.Item = null;
        StartFallingTo(GenerateWaypoints(lowerSquare));
    }

    public List<Waypoint> GenerateWaypoints(Square target)
    {
        var path = field?.GetWaypoints(previousSquare, target) ?? [];
        if (path.Count == 0 && !target.isEnterPoint && previousSquare is not null)
            path = field?.GetWaypoints(target.enterSquare, target) ?? [];
        return path.Count > 0 ? path : [Waypoint.At(target, isStop: false)];
    }

    public void StartFallingTo(List<Waypoint> path)
    {
        if (falling || !needFall || fallingID != 0) return;
        falling = true;
        StartRoutine(Fall(path));
    }

    /// <summary>Makes the piece continue to fall, straight or sideways, if there is room below.</summary>
    public void CheckSquareBelow()
    {
        if (falling || square is null) return;
        square.CheckFallOut();
        if (!needFall && !falling) CheckNearEmptySquares();
    }

    private IEnumerator Fall(List<Waypoint> path)
    {
        fallingID++;
        Manager.FindMatches();
        (needFall, falling) = (false, true);
        while (Manager.StopFall) yield return null;
        var (began, last, way) = (World.Time.Now, World.Time.Now, 0f);
        for (var i = 0; i < path.Count; i++)
        {
            var (from, to) = (Place, Square.DropZ(path[i].destPosition));
            way = Vector2.Distance(from, to);
            if (way < ShortestWay) continue;
            var direction = (to - from) / way;
            if (path[i].square is { } stop && (stop.teleportDestination ?? stop.teleportOrigin) is not null)
                stop.teleport?.StartTeleport(this);
            // Pieces head for their next stop shortly before they reach the current one. Only the last stop must be reached exactly.
            for (var done = 0f; done < way * (i == path.Count - 1 ? 1 : NextStop);)
            {
                if (Manager.StopFall)
                {
                    var paused = World.Time.Now;
                    while (Manager.StopFall) yield return null;
                    began += World.Time.Now - paused;
                    last = World.Time.Now;
                }
                if (IsPieceCloseAhead(direction)) began = World.Time.Now;
                else done += Manager.GetFallingSpeed(World.Time.GetSecondsSince(began)) * Speed * World.Time.GetSecondsSince(last);
                last = World.Time.Now;
                MoveTo(Vector2.Lerp(from, to, Math.Min(1, done / way)));
                if (path[i].instant && Vector2.Distance(Place, to) > JumpWay)
                {
                    ExitTeleport(path[i]);
                    yield break;
                }
                if (done >= way * Claim && square is { nextSquare: { Item: null } next } && next.IsFree())
                {
                    ContinueFallingTo(next);
                    path.Add(Waypoint.At(next));
                }
                if (done < way) yield return Wait.EndOfFrame;
            }
        }
        Land(way);
        yield return Wait.Seconds(Manager.waitAfterFall);
        if (falling || needFall) yield break;
        Transform.Position = path[^1].destPosition;
        CheckSquareBelow();
        if (!needFall && !falling) OnStopFall();
    }

    private void MoveTo(Vector2 position) => Transform.Position = new Vector3(position, Transform.Position.Z);

    /// <summary>Sends a falling piece on to the next free square, so that it doesn't stop on the way.</summary>
    private void ContinueFallingTo(Square nextSquare)
    {
        var left = square!;
        square = nextSquare;
        nextSquare.Item = this;
        if (left.Item == this) left.Item = null;
    }

    private void Land(float fallDistance)
    {
        JustCreatedItem = false;
        if (previousSquare != square && previousSquare?.Item == this) previousSquare.Item = null;
        anim?.SetTrigger("stop");
        if (fallDistance > SoundWay) SoundBase.Instance?.PlayLandingSound();
        fallingID = 0;
        falling = false;
        // Remove this piece if another one has taken its square in the meantime.
        if (square?.Item != this) DestroyBehaviour();
    }

    /// <summary>Lets the piece reappear behind the exit of a teleport and fall out of it.</summary>
    private void ExitTeleport(Waypoint exit)
    {
        var place = exit.square!;
        Transform.Position = exit.destPosition + new Vector3(place.GetReverseDirection() * field!.squareHeight, 0);
        (JustCreatedItem, falling, needFall, fallingID) = (true, false, true, 0);
        StartFallingTo([Waypoint.At(square!, isStop: false)]);
    }

    /// <summary>Returns whether another piece that falls in the same direction is close ahead.</summary>
    private bool IsPieceCloseAhead(Vector2 direction)
    {
        if (square is not { } own || !Square.IsSameDirection(direction, own.direction)) return false;
        var side = new Vector2(-direction.Y, direction.X);
        foreach (var other in field!.squaresArray)
        {
            if (other.Item is not { falling: true } ahead || ahead == this) continue;
            var offset = ahead.Place - Place;
            var distance = Vector2.Dot(offset, direction);
            if (distance < LookFrom - HalfBody || distance > LookTo + HalfBody || MathF.Abs(Vector2.Dot(offset, side)) > HalfBody) continue;
            if (Square.IsSameDirection(other.direction, own.direction)
                && Vector2.Distance(
                    Square.DropZ(other.Transform.Position), Place) > Vector2.Distance(Square.DropZ(own.Transform.Position), Place))
                return true;
        }
        return false;
    }

    /// <summary>Lets the piece slide diagonally into an empty square that can't be filled from above.</summary>
    private void CheckNearEmptySquares()
    {
        if (square is not { } own || destroying || fallingID > 0 || Manager.StopFall || !own.CanGoOut()) return;
        var ahead = new Vector2(own.direction.X, -own.direction.Y);
        var side = new Vector2(-ahead.Y, ahead.X);
        // If pieces fall straight down, try the right side first.
        if (!TrySlideTo(own, ahead - side)) TrySlideTo(own, ahead + side);
    }

    private bool TrySlideTo(Square ownSquare, Vector2 offset)
    {
        if (field?.GetSquare(ownSquare.GetPosition() + offset) is not { Item: null } free || free.IsNone() || !free.CanGoInto())
            return false;
        if (ownSquare.Item != this || free.GetItemAbove() is not null || !IsCutOffFromAbove(free)) return false;
        ReplaceCurrentSquareToFalling(free);
        return true;
    }

    /// <summary>Returns whether no piece can fall into a square from above.</summary>
    private static bool IsCutOffFromAbove(Square freeSquare)
    {
        if (freeSquare.isEnterPoint) return false;
        foreach (var above in freeSquare.sequenceBeforeThisSquare)
        {
            if (!above.IsFree()) return true;
            if (above.isEnterPoint) return false;
            if (!above.linkedEnterSquare) return true;
        }
        return freeSquare.sequenceBeforeThisSquare.Length == 0;
    }
}
