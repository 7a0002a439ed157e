using System.Numerics;

namespace Engine;

/// <summary>The position and rotation of a camera. Flat objects need it to face the camera.</summary>
internal readonly record struct Viewpoint(Vector3 Position, Vector3 Right, Vector3 Up, Vector3 Forward, bool IsOrthographic)
{
    public static Viewpoint FromCamera(Camera camera)
    {
        var rotation = camera.Turn;
        return new Viewpoint(
            camera.Transform.Position,
            Vector3.Transform(Vector3.UnitX, rotation),
            Vector3.Transform(Vector3.UnitY, rotation),
            Vector3.Transform(Vector3.UnitZ, rotation),
            camera.IsOrthographic);
    }

    /// <summary>Returns the direction from a point to the camera.</summary>
    public Vector3 GetDirectionFrom(Vector3 point) => IsOrthographic ? -Forward : Position - point;
}
