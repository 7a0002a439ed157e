using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>Turns an object around its forward axis, and keeps the objects that hang from it upright, as on a Ferris wheel.</summary>
public sealed class Turner : Component
{
    public float DegreesPerSecond { get; set; } = 8;

    public List<SceneObject> HangingObjects { get; set; } = [];

    protected override void OnFrame()
    {
        Transform.LocalRotation = Angle.ToRotation(0, 0, (float)(World.Time.Now * DegreesPerSecond % 360));
        var upright = Quaternion.Inverse(Transform.LocalRotation);
        foreach (var cabin in HangingObjects) cabin.Transform.LocalRotation = upright;
    }
}
