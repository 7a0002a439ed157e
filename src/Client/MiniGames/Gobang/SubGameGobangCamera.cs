namespace Client;

/// <summary>Places the camera above the gobang board. On a narrow screen, the camera is higher.</summary>
public sealed class SubGameGobangCamera : Component
{
    public float _InitialAspectRatio = 0.5625f;
    public float _TargetAspectRatio = 0.4864865f;
    public float _InitialCameraHeight;
    public float _TargetCameraHeight = 1.24f;

    // Move the camera in this method, because the board stores the camera's position in OnStart.
    protected override void OnCreate()
    {
        var share = Math.Clamp(
            (World.Surface.Width / World.Surface.Height - _InitialAspectRatio) / (_TargetAspectRatio - _InitialAspectRatio), 0, 1);
        Transform.Position = new Vector3(0, float.Lerp(_InitialCameraHeight, _TargetCameraHeight, share), 0);
    }
}
