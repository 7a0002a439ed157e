namespace Client;

/// <summary>Looking for ground to duel on: level, and open enough for two and for those who watch.</summary>
public sealed partial class SelfPlayer
{
    private const float DuelDistanceHalf = 5;
    private const float MostSlope = 0.3f;

    /// <summary>Tells the server where the player will stand, or that they can't.</summary>
    public void DuelReady(long otherUid)
    {
        var isFit = CheckDuelGround(otherUid, out var place);
        GameService.Instance.DuelReady(isFit, isFit ? place : default);
    }

    /// <summary>Whether there is room for both: nobody is asked to a duel that can't begin.</summary>
    public bool HasDuelGround(long otherUid) =>
        GameManager.Instance.GetPlayer(otherUid)?.Transform.Position is { } there
        && FindStand(Transform.Position, there, out _)
        && FindStand(there, Transform.Position, out _);

    public bool CheckDuelGround(long otherUid, out Vector3 standPos)
    {
        standPos = default;
        return GameManager.Instance.GetPlayer(otherUid) is { } other
            && FindStand(Transform.Position, other.Transform.Position, out standPos);
    }

    /// <summary>Where who is here would stand, and be seen from the side, against who is there.</summary>
    private bool FindStand(Vector3 here, Vector3 there, out Vector3 standPos)
    {
        standPos = default;
        // Either may just be jumping.
        (here, there) = (Util.GetUnderFootingGround(here, 0.5f), Util.GetUnderFootingGround(there, 0.5f));
        var middle = (here + there) / 2;
        var ownGround = Util.GetUnderFootingGround(middle + Maths.Normalize(here - middle) * DuelDistanceHalf);
        var otherGround = Util.GetUnderFootingGround(middle + Maths.Normalize(there - middle) * DuelDistanceHalf);
        if (MathF.Abs(here.Y - there.Y) > MostSlope || MathF.Abs(ownGround.Y - otherGround.Y) > MostSlope) return false;
        var eye = middle + Vector3.UnitY;
        var aside = -Vector3.Transform(Maths.Normalize(otherGround - ownGround), Angle.Yaw(90));
        if (IsBlocked(eye, here - middle, DuelDistanceHalf + 0.5f) || IsBlocked(eye, aside, DuelDistanceHalf + 1.5f)) return false;
        standPos = ownGround;
        return true;
    }

    /// <summary>Whether anything but people stands there.</summary>
    internal bool IsBlocked(Vector3 from, Vector3 direction, float distance)
    {
        var hits = new List<Hit>();
        World.Physics.RaycastAll(from, direction, hits, distance);
        return hits.Exists(hit => hit.Object.Tag != Global.TAG_PLAYER);
    }
}
