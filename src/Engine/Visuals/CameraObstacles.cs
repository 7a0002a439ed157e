using System.Numerics;

namespace Engine;

/// <summary>
/// Decides which people and things to fade out, because they hide the person whom the camera follows, or are right in front of the camera.
/// </summary>
public readonly partial struct CameraObstacles
{
    // The line of sight ends this far in front of the subject, in units. Otherwise, people right beside the subject would be faded out.
    private const float ArmLength = 0.3f;

    // The distance from the camera, in units, within which everyone is faded out, even the subject.
    private const float MinPersonDistance = 1.97f;
    private const float MinOthersDistance = 3.97f;
    private const float OthersDistanceFactor = 0.65f;

    // People who are closer to the line of sight than this, in units, are faded out.
    private const float MinSightDistance = 0.36f;

    // The distance over which people fade out, in units. It is short, so that they are rarely half transparent.
    private const float FadeLength = 0.06f;
    private const float HeadHeight = 1.5f;

    // Characters that are smaller than this, in units, can't hide the subject. Dogs are one example.
    private const float Small = 0.8f;

    // How far parts of a person's body can be from its centre, in units.
    private const float MaxLimbDistance = 2;

    /// <summary>How far the subject extends to each side of the line of sight, in units.</summary>
    private const float SubjectWidth = 1;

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

    /// <summary>Returns whether a person is faded out, because they hide the subject or are too close to the camera.</summary>
    public bool IsFadedOut(SceneObject person)
    {
        // The subject can be only a part of the person, such as the visible body of a rider. Use the position of that part.
        for (var at = subject; at is not null; at = at.Parent)
            if (at == person) return GetOpacityByDistance(subject) < 0.5f;
        return (GetOwnerOpacity(person) ?? GetOpacityByDistance(person)) < 0.5f;
    }

    /// <summary>Returns whether anything inside this sphere might need to be faded out.</summary>
    internal bool MayNeedFading(Vector3 center, float radius) =>
        GetDistanceFromSightLine(center) < radius + SubjectWidth + MaxLimbDistance
            || Vector3.Distance(eye, center) < radius + MinOthersDistance + MaxLimbDistance;

    /// <summary>Returns the opacity, from 0 to 1, of the person to whom an object belongs, or null if there is no such person.</summary>
    internal float? GetOwnerOpacity(SceneObject target)
    {
        CapsuleCharacter? owner = null;
        for (var at = target; at is not null; at = at.Parent)
        {
            if (at == subject) return GetOpacityByDistance(subject);
            if (at == carrier) return 1;
            owner ??= at.Get<CapsuleCharacter>();
        }
        if (owner is null) return null;
        var nearness = GetOpacityByDistance(owner.Object);
        if (IsSmall(owner)) return nearness;
        // Check the head as well as the body, because the head can hide the subject if the camera looks down.
        var foot = owner.Transform.Position;
        var aside = MathF.Min(
            GetDistanceFromSightLine(foot + Vector3.UnitY, ArmLength),
            GetDistanceFromSightLine(foot + Vector3.UnitY * HeadHeight, ArmLength));
        return MathF.Min(nearness, Math.Clamp((aside - MinSightDistance) / FadeLength, 0, 1));
    }

    private static bool IsSmall(CapsuleCharacter person) => MathF.Max(person.Height, 2 * person.Radius) < Small;

    /// <summary>Returns a person's opacity from 0 to 1, based only on their distance from the camera.</summary>
    private float GetOpacityByDistance(SceneObject person)
    {
        var foot = person.Transform.Position;
        var isSubjectOrSmall = person == subject || person.Get<CapsuleCharacter>() is { } other && IsSmall(other);
        return isSubjectOrSmall
            ? Math.Clamp((GetHeadDistance(foot) - MinPersonDistance) / FadeLength, 0, 1)
            : Math.Clamp((GetHeadDepth(foot) - Math.Clamp(GetHeadDepth(place) * OthersDistanceFactor, MinPersonDistance, MinOthersDistance))
                / FadeLength, 0, 1);
    }

    /// <summary>Returns how far a person's head is from the camera, measured in the viewing direction.</summary>
    private float GetHeadDepth(Vector3 feetPosition) => Vector3.Dot(feetPosition + Vector3.UnitY * HeadHeight - eye, ahead);

    private float GetHeadDistance(Vector3 feetPosition) => Vector3.Distance(eye, feetPosition + Vector3.UnitY * HeadHeight);

    /// <summary>Returns how far a point is from the line between the camera and the subject.</summary>
    /// <param name="gapBeforeSubject">How far in front of the subject the line ends, in units.</param>
    private float GetDistanceFromSightLine(Vector3 point, float gapBeforeSubject = 0)
    {
        var way = place + Vector3.UnitY - eye;
        way *= MathF.Max(1 - gapBeforeSubject / MathF.Max(way.Length(), 1e-3f), 0);
        var share = Math.Clamp(Vector3.Dot(point - eye, way) / MathF.Max(way.LengthSquared(), 1e-6f), 0, 1);
        return Vector3.Distance(point, eye + way * share);
    }
}
