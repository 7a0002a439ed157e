/*
 * Builds the gate and moves its wings. The trigger's callbacks count the colliders inside, and
 * OnFrame turns that count into a share between 0 (closed) and 1 (open), from which the wings'
 * places follow.
 */
using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>A gate on the path, which slides open while someone is near.</summary>
public sealed class Gate : Component, ITriggerListener
{
    /// <summary>
    /// This lies in the middle of the radii of 10 to 12.4 on which avatars walk along the path.
    /// </summary>
    private const float Distance = 11.2f;

    /// <summary>
    /// A count is needed instead of a flag, since one avatar may leave while another is still
    /// inside.
    /// </summary>
    private int nearbyCount;
    private float openShare;

    public List<SceneObject> Wings { get; set; } = [];

    void ITriggerListener.OnTriggerEnter(Collider other) => nearbyCount++;

    void ITriggerListener.OnTriggerExit(Collider other) => nearbyCount--;

    internal static void AddGate(SceneObject root, Shapes shapes)
    {
        var gate = Shapes.AddObject("Gate", root, new Vector3(-Distance, 0, 0));
        foreach (var side in new[] { -1, 1 })
            Shapes.AddModel("Post", gate, shapes.Cylinder, 0xff7a8a, new Vector3(1.9f * side, 0, 0), new Vector3(0.4f, 2.8f, 0.4f));
        Shapes.AddModel("Beam", gate, shapes.Box, 0xffc94d, new Vector3(0, 2.85f, 0), new Vector3(4.6f, 0.45f, 0.5f));
        var sign = Shapes.AddObject("Sign", gate, new Vector3(0, 3.6f, 0)).Add<TextInWorld>();
        (sign.Text, sign.Size) = ("🎡 星屿游苑", 0.7f);
        var trigger = gate.Add<BoxCollider>();
        trigger.IsTrigger = true;
        trigger.Center = new Vector3(0, 1, 0);
        trigger.Size = new Vector3(3.6f, 2, 5);
        var own = gate.Add<Gate>();
        // The left wing is added first. OnFrame relies on this order to choose the direction.
        foreach (var side in new[] { -1, 1 })
            own.Wings.Add(
                Shapes.AddModel("Wing", gate, shapes.Box, 0xfff3d6, new Vector3(0.85f * side, 0.75f, 0), new Vector3(1.7f, 1.5f, 0.12f)));
    }

    protected override void OnFrame()
    {
        // Opening takes 1 / 2.5 = 0.4 seconds and closing about 0.83, at any frame rate. A change
        // of direction continues from the current share.
        openShare = Math.Clamp(openShare + (nearbyCount > 0 ? 2.5f : -1.2f) * World.Time.Delta, 0, 1);
        for (var i = 0; i < Wings.Count; i++)
        {
            var place = Wings[i].Transform.LocalPosition;
            // A wing's centre slides from 0.85 to 2.6, and with a half width of 0.85 this frees
            // 1.75 on its side.
            place.X = (i == 0 ? -1 : 1) * (0.85f + openShare * 1.75f);
            Wings[i].Transform.LocalPosition = place;
        }
    }
}
