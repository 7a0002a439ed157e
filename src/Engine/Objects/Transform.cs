using System.Numerics;

namespace Engine;

/// <summary>
/// The position, rotation and size of an object, in the world and relative to its parent. X points right, y up and z forward. Positive yaw
/// turns right, and positive pitch looks down.
/// </summary>
public sealed class Transform(SceneObject owner)
{
    private Vector3 localPosition;
    private Quaternion localRotation = Quaternion.Identity;
    private Vector3 localScale = Vector3.One;
    private Matrix4x4 matrix = Matrix4x4.Identity;
    // Whether the matrix must be calculated again. If so, the same applies to all children.
    private bool isStale = true;
    private List<ITransformWatcher>? watchers;

    public SceneObject Object => owner;

    public Transform? Parent => owner.Parent?.Transform;

    public Vector3 LocalPosition
    {
        get => localPosition;
        set
        {
            if (localPosition == value || !IsUsableLength(value.LengthSquared())) return;
            localPosition = value;
            MarkMoved();
        }
    }

    public Quaternion LocalRotation
    {
        get => localRotation;
        set
        {
            if (localRotation == value || !IsUsableLength(value.LengthSquared())) return;
            // Treat a zero quaternion as no rotation, because the server sends it for some objects that aren't rotated.
            localRotation = value == default ? Quaternion.Identity : value;
            MarkMoved();
        }
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set
        {
            if (localScale == value || !IsUsableLength(value.LengthSquared())) return;
            localScale = value;
            MarkMoved();
        }
    }

    /// <summary>Pitch, yaw and roll relative to the parent, in degrees. Reading them returns values from 0 to 360.</summary>
    public Vector3 LocalAngles
    {
        get => Angle.ToAngles(localRotation);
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

    /// <summary>Pitch, yaw and roll in the world, in degrees. Reading them returns values from 0 to 360.</summary>
    public Vector3 Angles
    {
        get => Angle.ToAngles(Rotation);
        set => Rotation = Angle.ToRotation(value);
    }

    /// <summary>The object's scale in the world, along its own axes.</summary>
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

    /// <summary>The matrix that converts the object's own coordinates to world coordinates.</summary>
    public ref readonly Matrix4x4 Matrix
    {
        get
        {
            if (isStale) UpdateMatrix();
            return ref matrix;
        }
    }

    /// <summary>Converts a point from the object's own coordinates to world coordinates.</summary>
    public Vector3 ToWorld(Vector3 point) => Vector3.Transform(point, Matrix);

    /// <summary>
    /// Converts a point from world coordinates to the object's own coordinates. Returns zero if the object's scale is zero.
    /// </summary>
    public Vector3 ToLocal(Vector3 point) => Matrix4x4.Invert(Matrix, out var inverse) ? Vector3.Transform(point, inverse) : default;

    /// <summary>
    /// Converts a direction from world coordinates to the object's own coordinates. Its length changes with the object's scale.
    /// </summary>
    public Vector3 DirectionToLocal(Vector3 direction) =>
        Matrix4x4.Invert(Matrix, out var inverse) ? Vector3.TransformNormal(direction, inverse) : default;

    public void LookAt(Vector3 point) => Rotation = Angle.Look(point - Position);

    /// <summary>Sets the position, rotation and scale of the object in the world.</summary>
    public void SetWorldTransform(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        var above = Parent?.Scale ?? Vector3.One;
        Position = position;
        Rotation = rotation;
        LocalScale = new Vector3(
            above.X == 0 ? scale.X : scale.X / above.X,
            above.Y == 0 ? scale.Y : scale.Y / above.Y,
            above.Z == 0 ? scale.Z : scale.Z / above.Z);
    }

    /// <summary>Moves the object to its parent's origin, and removes its own rotation and scale.</summary>
    public void ResetLocalTransform()
    {
        LocalPosition = default;
        LocalRotation = Quaternion.Identity;
        LocalScale = Vector3.One;
    }

    /// <summary>Returns whether a vector is finite and shorter than a million units. Physics can't handle longer ones.</summary>
    internal static bool IsUsableLength(float lengthSquared) => lengthSquared < 1e12f;

    internal void AddWatcher(ITransformWatcher watcher) => (watchers ??= []).Add(watcher);

    internal void RemoveWatcher(ITransformWatcher watcher) => watchers?.Remove(watcher);

    internal void CopyLocalTransformFrom(Transform source)
    {
        localPosition = source.localPosition;
        localRotation = source.localRotation;
        localScale = source.localScale;
    }

    internal void MarkMoved()
    {
        if (isStale) return;
        isStale = true;
        if (watchers is not null)
            foreach (var watcher in watchers) watcher.OnMoved();
        foreach (var child in owner.ChildList) child.Transform.MarkMoved();
    }

    private void UpdateMatrix()
    {
        var x = localRotation.X;
        var y = localRotation.Y;
        var z = localRotation.Z;
        var w = localRotation.W;
        // Combine scale, rotation and position, in this order.
        var m = new Matrix4x4(
            (1 - 2 * (y * y + z * z)) * localScale.X, 2 * (x * y + z * w) * localScale.X, 2 * (x * z - y * w) * localScale.X, 0,
            2 * (x * y - z * w) * localScale.Y, (1 - 2 * (x * x + z * z)) * localScale.Y, 2 * (y * z + x * w) * localScale.Y, 0,
            2 * (x * z + y * w) * localScale.Z, 2 * (y * z - x * w) * localScale.Z, (1 - 2 * (x * x + y * y)) * localScale.Z, 0,
            localPosition.X, localPosition.Y, localPosition.Z, 1);
        matrix = owner.Parent is { } parent ? m * parent.Transform.Matrix : m;
        isStale = false;
    }
}
