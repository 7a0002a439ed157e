using System.Numerics;

namespace Engine;

/// <summary>
/// Shows a board as large as the surface allows: it sets the lens of the camera on its object. On a wide surface the
/// board may lie on its side, so that a long one fills the width.
/// </summary>
[RunsAt(RunsAtAttribute.Camera)]
public sealed class BoardView : Component
{
    /// <summary>From this angle on the camera sees the board from the side, and upright on any surface.</summary>
    private const float Aslant = 30 * Angle.ToRadians;

    /// <summary>How much more is seen from the side, where the near end is larger and the far end higher.</summary>
    private const float SideRoom = 1.25f;

    private Vector3 stepped;
    private float lens;

    /// <summary>What must be seen, as it lies on an upright surface.</summary>
    public Vector2 Area { get; set; }

    /// <summary>What must be seen on a wide surface, as it lies there; the same when absent.</summary>
    public Vector2? WideArea { get; set; }

    /// <summary>How far away the board is; 0 for a camera without perspective.</summary>
    public float Distance { get; set; }

    /// <summary>On a wide surface the board's upper end points to the right.</summary>
    public bool LiesDown { get; set; }

    /// <summary>The way that leads straight at the board.</summary>
    public Vector3 Way { get; set; } = Vector3.UnitZ;

    /// <summary>Where the camera goes from its place while the surface is wide.</summary>
    public Vector3 WideStep { get; set; }

    /// <summary>What has an up and a down on the board, and keeps it when the board lies down.</summary>
    public SceneObject[] Upright { get; set; } = [];

    private Camera Camera => field ??= Get<Camera>()!;

    /// <summary>Goes to a place from which it sees another board.</summary>
    public void Move(Vector3 place, Vector2 area)
    {
        Transform.LocalPosition = place;
        stepped = default;
        Area = area;
        Fit();
    }

    private void Fit()
    {
        var surface = World.Surface;
        var step = surface.IsWide ? WideStep : default;
        if (step != stepped) Transform.LocalPosition += step - stepped;
        stepped = step;

        var straight = LiesDown && surface.IsWide ? Straightness() : 0;
        var area = surface.IsWide ? WideArea ?? (LiesDown ? new Vector2(Area.Y, Area.X) : Area) : Area;
        var half = MathF.Max(area.Y, area.X / Camera.Aspect) / 2;
        if (LiesDown && surface.IsWide) half *= float.Lerp(SideRoom, 1, straight);
        if (Distance > 0) Camera.FieldOfView = Camera.ViewOf(half / Distance);
        else Camera.HalfHeight = half;
        Turn(straight * 90);
    }

    protected override void OnEnable()
    {
        lens = Camera.FieldOfView;
        Fit();
    }

    /// <summary>What is shown now is no board.</summary>
    protected override void OnDisable()
    {
        Camera.FieldOfView = lens;
        Turn(0);
    }

    protected override void OnAfterFrame() => Fit();

    private void Turn(float roll)
    {
        if (Camera.Roll == roll) return;
        Camera.Roll = roll;
        foreach (var thing in Upright) thing.Transform.LocalAngles = thing.Transform.LocalAngles with { Z = roll };
    }

    /// <summary>1 for a camera that looks straight at the board, 0 from the side.</summary>
    private float Straightness()
    {
        var angle = MathF.Acos(Math.Clamp(Vector3.Dot(Transform.Forward, Way), -1, 1));
        var share = Math.Clamp(1 - angle / Aslant, 0, 1);
        return share * share * (3 - 2 * share);
    }
}
