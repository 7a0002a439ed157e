using System.Numerics;

namespace Engine;

/// <summary>
/// Whom a camera keeps in sight, and what makes way for them: things that cover them or come right before the lens, each as a whole,
/// and people who stand between. What carries them never does, nor who rides along.
/// </summary>
public readonly partial struct CameraObstacles
{
    // Whoever stands beside or before them is no hindrance; who runs at their heels is.
    private const float ArmLength = 0.3f;

    // So near, a head would fill the picture; a step farther away it is all there. Others would be far larger than the one who is
    // followed, unless the camera has come near to both.
    private const float TooNear = 1.97f;
    private const float OthersTooNear = 3.97f;
    private const float OthersShare = 0.65f;

    // Whoever stands farther from the line of sight hides nobody.
    private const float Hiding = 0.36f;

    // They are gone, or all there, within a hand's breadth: hardly anybody comes to stand there as a ghost.
    private const float Fading = 0.06f;
    private const float HeadHeight = 1.5f;

    // A dog at their heels hides nobody.
    private const float Small = 0.8f;

    // Of somebody who fades not even the eyes or the shoes stay behind, far as they may be from the rest.
    private const float Limbs = 2;

    /// <summary>No figure is farther from the line of sight.</summary>
    private const float Width = 1;

    private readonly SceneObject subject;
    private readonly SceneObject? carrier;
    private readonly Vector3 eye;
    private readonly Vector3 ahead;
    private readonly Vector3 lens;
    private readonly Vector3 place;
    private readonly Vector3 right;

    internal CameraObstacles(Camera camera, SceneObject subject)
    {
        (this.subject, carrier) = (subject, camera.Carrier);
        (eye, right, ahead) = (camera.Transform.Position, camera.Transform.Right, camera.Transform.Forward);
        lens = eye + ahead * Lens;
        place = subject.Transform.Position;
    }

    internal Vector3 Eye => eye;

    /// <summary>Whether somebody has made way: the camera has come too near to them, or they would hide the one whom it sees.</summary>
    public bool HasMadeWay(SceneObject person)
    {
        // Whoever rides is seen somewhere else than they stand.
        for (var at = subject; at is not null; at = at.Parent)
            if (at == person) return NearnessOf(subject) < 0.5f;
        return (ShareOfOwner(person) ?? NearnessOf(person)) < 0.5f;
    }

    /// <summary>Whether something in a ball may have to make way.</summary>
    internal bool Meets(Vector3 center, float radius) =>
        DistanceTo(center) < radius + Width + Limbs || Vector3.Distance(eye, center) < radius + OthersTooNear + Limbs;

    /// <summary>How much is shown of the one whom a thing belongs to; none when it is nobody's.</summary>
    internal float? ShareOfOwner(SceneObject thing)
    {
        CapsuleCharacter? owner = null;
        for (var at = thing; at is not null; at = at.Parent)
        {
            if (at == subject) return NearnessOf(subject);
            if (at == carrier) return 1;
            owner ??= at.Get<CapsuleCharacter>();
        }
        if (owner is null) return null;
        var nearness = NearnessOf(owner.Object);
        if (IsSmall(owner)) return nearness;
        // Seen from above, who runs behind them hides them with their head.
        var foot = owner.Transform.Position;
        var aside = MathF.Min(DistanceTo(foot + Vector3.UnitY, ArmLength), DistanceTo(foot + Vector3.UnitY * HeadHeight, ArmLength));
        return MathF.Min(nearness, Math.Clamp((aside - Hiding) / Fading, 0, 1));
    }

    private static bool IsSmall(CapsuleCharacter person) => MathF.Max(person.Height, 2 * person.Radius) < Small;

    /// <summary>How much is shown of somebody by their distance alone.</summary>
    private float NearnessOf(SceneObject person)
    {
        var foot = person.Transform.Position;
        var isNoOther = person == subject || person.Get<CapsuleCharacter>() is { } other && IsSmall(other);
        return isNoOther
            ? Math.Clamp((HeadDistance(foot) - TooNear) / Fading, 0, 1)
            : Math.Clamp((Depth(foot) - Math.Clamp(Depth(place) * OthersShare, TooNear, OthersTooNear)) / Fading, 0, 1);
    }

    /// <summary>The distance along the view, by which people are large or small in the picture, also in its corners.</summary>
    private float Depth(Vector3 foot) => Vector3.Dot(foot + Vector3.UnitY * HeadHeight - eye, ahead);

    private float HeadDistance(Vector3 foot) => Vector3.Distance(eye, foot + Vector3.UnitY * HeadHeight);

    /// <summary>How far a point is from the line between the eye and the one whom it sees.</summary>
    /// <param name="end">So far before them the line ends.</param>
    private float DistanceTo(Vector3 point, float end = 0)
    {
        var way = place + Vector3.UnitY - eye;
        way *= MathF.Max(1 - end / MathF.Max(way.Length(), 1e-3f), 0);
        var share = Math.Clamp(Vector3.Dot(point - eye, way) / MathF.Max(way.LengthSquared(), 1e-6f), 0, 1);
        return Vector3.Distance(point, eye + way * share);
    }
}
