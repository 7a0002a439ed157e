using System.Numerics;

namespace Engine;

/// <summary>
/// Adjusts the camera on its object so that a game board is as large as possible on the surface. A long board can be rotated to fill a wide
/// surface.
/// </summary>
[RunsAt(RunsAtAttribute.Camera)]
public sealed class BoardView : Component
{
    /// <summary>If the camera is tilted by more than this angle, in radians, the board isn't rotated.</summary>
    private const float SideViewAngle = 30 * Angle.ToRadians;

    /// <summary>
    /// If the camera is tilted, it must show an area larger by this factor, because the near end of the board looks larger.
    /// </summary>
    private const float SideViewMargin = 1.25f;

    private Vector3 currentStep;
    private float normalFieldOfView;

    /// <summary>The width and height that must be visible on an upright surface.</summary>
    public Vector2 Area { get; set; }

    /// <summary>The width and height that must be visible on a wide surface. If it is null, <see cref="Area"/> is used.</summary>
    public Vector2? WideArea { get; set; }

    /// <summary>The distance from the camera to the board, or 0 for a camera without perspective.</summary>
    public float Distance { get; set; }

    /// <summary>Whether the board is rotated on a wide surface, so that its upper end points to the right.</summary>
    public bool LiesDown { get; set; }

    /// <summary>The direction in which a camera looks straight at the board.</summary>
    public Vector3 Way { get; set; } = Vector3.UnitZ;

    /// <summary>How far the camera moves from its normal position if the surface is wide.</summary>
    public Vector3 WideStep { get; set; }

    /// <summary>Objects on the board that stay upright when the board is rotated.</summary>
    public SceneObject[] Upright { get; set; } = [];

    private Camera Camera => field ??= Get<Camera>()!;

    /// <summary>Moves the camera so that it shows another board.</summary>
    /// <param name="area">The width and height of the board.</param>
    public void MoveToBoard(Vector3 position, Vector2 area)
    {
        Transform.LocalPosition = position;
        currentStep = default;
        Area = area;
        UpdateCamera();
    }

    private void UpdateCamera()
    {
        var surface = World.Surface;
        var step = surface.IsWide ? WideStep : default;
        if (step != currentStep) Transform.LocalPosition += step - currentStep;
        currentStep = step;

        var straight = LiesDown && surface.IsWide ? GetStraightness() : 0;
        var area = surface.IsWide ? WideArea ?? (LiesDown ? new Vector2(Area.Y, Area.X) : Area) : Area;
        var half = MathF.Max(area.Y, area.X / Camera.Aspect) / 2;
        if (LiesDown && surface.IsWide) half *= float.Lerp(SideViewMargin, 1, straight);
        if (Distance > 0) Camera.FieldOfView = Camera.GetFieldOfView(half / Distance);
        else Camera.HalfHeight = half;
        Turn(straight * 90);
    }

    protected override void OnEnable()
    {
        normalFieldOfView = Camera.FieldOfView;
        UpdateCamera();
    }

    /// <summary>Restores the camera's field of view and rotation, because other code may use the camera now.</summary>
    protected override void OnDisable()
    {
        Camera.FieldOfView = normalFieldOfView;
        Turn(0);
    }

    protected override void OnAfterFrame() => UpdateCamera();

    private void Turn(float cameraRoll)
    {
        if (Camera.Roll == cameraRoll) return;
        Camera.Roll = cameraRoll;
        foreach (var thing in Upright) thing.Transform.LocalAngles = thing.Transform.LocalAngles with { Z = cameraRoll };
    }

    /// <summary>Returns 1 if the camera looks straight at the board, and less if it is tilted, down to 0.</summary>
    private float GetStraightness()
    {
        var angle = MathF.Acos(Math.Clamp(Vector3.Dot(Transform.Forward, Way), -1, 1));
        var share = Math.Clamp(1 - angle / SideViewAngle, 0, 1);
        return share * share * (3 - 2 * share);
    }
}
