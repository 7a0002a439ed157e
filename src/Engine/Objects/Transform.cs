using System.Numerics;

namespace Engine;

/// <summary>
/// Where an object stands, how it is turned and scaled, within its parent and in the world.
/// x points right, y up, z forward; angles are degrees, positive yaw turns toward +x, positive pitch looks down.
/// </summary>
public sealed class Transform(SceneObject owner)
{
    private Vector3 localPosition;
    private Quaternion localRotation = Quaternion.Identity;
    private Vector3 localScale = Vector3.One;
    private Matrix4x4 matrix = Matrix4x4.Identity;
    // False only while the matrices of all above are true as well, so that a mark can stop at the first stale one.
    private bool isStale = true;
    private List<ITransformWatcher>? watchers;

    public SceneObject Object => owner;

    public Transform? Parent => owner.Parent?.Transform;

    public Vector3 LocalPosition
    {
        get => localPosition;
        set
        {
            if (localPosition == value || !IsSound(value.LengthSquared())) return;
            localPosition = value;
            MarkMoved();
        }
    }

    public Quaternion LocalRotation
    {
        get => localRotation;
        set
        {
            if (localRotation == value || !IsSound(value.LengthSquared())) return;
            // An all-zero rotation, as messages carry it for "not turned", reads as no rotation.
            localRotation = value == default ? Quaternion.Identity : value;
            MarkMoved();
        }
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set
        {
            if (localScale == value || !IsSound(value.LengthSquared())) return;
            localScale = value;
            MarkMoved();
        }
    }

    /// <summary>Pitch, yaw and roll within the parent, in degrees; read back as 0 to 360.</summary>
    public Vector3 LocalAngles
    {
        get => Angle.Of(localRotation);
        set => LocalRotation = Angle.ToRotation(value);
    }

    public Vector3 Position
    {
        get => Matrix.Translation;
        set => LocalPosition = Parent?.ToLocal(value) ?? value;
    }

    public Quaternion Rotation
    {
        get => Parent is { } parent ? Quaternion.Normalize(parent.Rotation * localRotation) : localRotation;
        set => LocalRotation = Parent is { } parent ? Quaternion.Normalize(Quaternion.Inverse(parent.Rotation) * value) : value;
    }

    /// <summary>Pitch, yaw and roll in the world, in degrees; read back as 0 to 360.</summary>
    public Vector3 Angles
    {
        get => Angle.Of(Rotation);
        set => Rotation = Angle.ToRotation(value);
    }

    /// <summary>The scale in the world along the object's own axes.</summary>
    public Vector3 Scale
    {
        get
        {
            ref readonly var m = ref Matrix;
            return new Vector3(
                new Vector3(m.M11, m.M12, m.M13).Length(),
                new Vector3(m.M21, m.M22, m.M23).Length(),
                new Vector3(m.M31, m.M32, m.M33).Length());
        }
    }

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);

    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);

    /// <summary>Takes points of this object to the world (row vectors).</summary>
    public ref readonly Matrix4x4 Matrix
    {
        get
        {
            if (isStale) Refresh();
            return ref matrix;
        }
    }

    /// <summary>A point of this object's space in the world.</summary>
    public Vector3 ToWorld(Vector3 point) => Vector3.Transform(point, Matrix);

    /// <summary>A point of the world in this object's space; the origin when the object is scaled to nothing.</summary>
    public Vector3 ToLocal(Vector3 point) => Matrix4x4.Invert(Matrix, out var inverse) ? Vector3.Transform(point, inverse) : default;

    /// <summary>A direction of the world in this object's space, scaled with it.</summary>
    public Vector3 DirectionToLocal(Vector3 direction) =>
        Matrix4x4.Invert(Matrix, out var inverse) ? Vector3.TransformNormal(direction, inverse) : default;

    public void LookAt(Vector3 point) => Rotation = Angle.Look(point - Position);

    /// <summary>Gives the object a pose in the world, whatever its parent's.</summary>
    public void Place(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        var above = Parent?.Scale ?? Vector3.One;
        Position = position;
        Rotation = rotation;
        LocalScale = new Vector3(
            above.X == 0 ? scale.X : scale.X / above.X,
            above.Y == 0 ? scale.Y : scale.Y / above.Y,
            above.Z == 0 ? scale.Z : scale.Z / above.Z);
    }

    /// <summary>Puts the object at its parent's origin, neither turned nor scaled.</summary>
    public void ResetLocal()
    {
        LocalPosition = default;
        LocalRotation = Quaternion.Identity;
        LocalScale = Vector3.One;
    }

    /// <summary>
    /// Physics can't go on from a place that is none or a thousand kilometres away, as a park may tell one, nor with a thing of that size:
    /// the object stays as it is.
    /// </summary>
    internal static bool IsSound(float lengthSquared) => lengthSquared < 1e12f;

    internal void Watch(ITransformWatcher watcher) => (watchers ??= []).Add(watcher);

    internal void Unwatch(ITransformWatcher watcher) => watchers?.Remove(watcher);

    internal void TakeLocal(Transform from)
    {
        localPosition = from.localPosition;
        localRotation = from.localRotation;
        localScale = from.localScale;
    }

    internal void MarkMoved()
    {
        if (isStale) return;
        isStale = true;
        if (watchers is not null)
            foreach (var watcher in watchers) watcher.OnMoved();
        foreach (var child in owner.ChildList) child.Transform.MarkMoved();
    }

    private void Refresh()
    {
        var x = localRotation.X;
        var y = localRotation.Y;
        var z = localRotation.Z;
        var w = localRotation.W;
        // Scale, then rotation, then position in one go.
        var m = new Matrix4x4(
            (1 - 2 * (y * y + z * z)) * localScale.X, 2 * (x * y + z * w) * localScale.X, 2 * (x * z - y * w) * localScale.X, 0,
            2 * (x * y - z * w) * localScale.Y, (1 - 2 * (x * x + z * z)) * localScale.Y, 2 * (y * z + x * w) * localScale.Y, 0,
            2 * (x * z + y * w) * localScale.Z, 2 * (y * z - x * w) * localScale.Z, (1 - 2 * (x * x + y * y)) * localScale.Z, 0,
            localPosition.X, localPosition.Y, localPosition.Z, 1);
        matrix = owner.Parent is { } parent ? m * parent.Transform.Matrix : m;
        isStale = false;
    }
}
