namespace Client;

/// <summary>Finds level ground for a duel, with enough room for both players and the camera.</summary>
public sealed partial class SelfPlayer
{
    private const float DuelDistanceHalf = 5;
    private const float MaxHeightDifference = 0.3f;

    /// <summary>Tells the server where the player will stand in a duel, or that there is no suitable place.</summary>
    public void DuelReady(long opponentUid)
    {
        var isFit = CheckDuelGround(opponentUid, out var place);
        GameService.Instance.DuelReady(isFit, isFit ? place : default);
    }

    /// <summary>Returns whether there is enough room to fight a duel with another player.</summary>
    public bool HasRoomForDuel(long opponentUid) =>
        GameManager.Instance.GetPlayer(opponentUid)?.Transform.Position is { } opponentPosition
        && TryFindDuelPosition(Transform.Position, opponentPosition, out _)
        && TryFindDuelPosition(opponentPosition, Transform.Position, out _);

    public bool CheckDuelGround(long opponentUid, out Vector3 standPos)
    {
        standPos = default;
        return GameManager.Instance.GetPlayer(opponentUid) is { } opponent
            && TryFindDuelPosition(Transform.Position, opponent.Transform.Position, out standPos);
    }

    /// <summary>Finds the place where a player would stand in a duel. Returns false if the ground is unsuitable.</summary>
    private bool TryFindDuelPosition(Vector3 position, Vector3 opponentPosition, out Vector3 standPos)
    {
        standPos = default;
        // Use the ground below the players, because one of them may be jumping.
        (position, opponentPosition) = (Util.GetUnderFootingGround(position, 0.5f), Util.GetUnderFootingGround(opponentPosition, 0.5f));
        var middle = (position + opponentPosition) / 2;
        var ownGround = Util.GetUnderFootingGround(middle + Maths.Normalize(position - middle) * DuelDistanceHalf);
        var otherGround = Util.GetUnderFootingGround(middle + Maths.Normalize(opponentPosition - middle) * DuelDistanceHalf);
        if (MathF.Abs(position.Y - opponentPosition.Y) > MaxHeightDifference
            || MathF.Abs(ownGround.Y - otherGround.Y) > MaxHeightDifference) return false;
        var eye = middle + Vector3.UnitY;
        var aside = -Vector3.Transform(Maths.Normalize(otherGround - ownGround), Angle.YawToRotation(90));
        if (HasObstacle(eye, position - middle, DuelDistanceHalf + 0.5f) || HasObstacle(eye, aside, DuelDistanceHalf + 1.5f)) return false;
        standPos = ownGround;
        return true;
    }

    /// <summary>Returns whether there is an obstacle in the given direction. Players don't count.</summary>
    internal bool HasObstacle(Vector3 start, Vector3 direction, float distance)
    {
        var hits = new List<Hit>();
        World.Physics.RaycastAll(start, direction, hits, distance);
        return hits.Exists(hit => hit.Object.Tag != Global.TAG_PLAYER);
    }
}
