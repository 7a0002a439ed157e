namespace Client;

/// <summary>Hands on what happens on the camera's way in.</summary>
public sealed class SubGameGobangCameraAnimation : Component
{
    public SubGameGobangManager? _subGameGobangManager;

    public void SubGameCameraUp() => _subGameGobangManager?.RotateCat();

    public void SubGameCameraEnd() => _subGameGobangManager?.CameraMoveEnd();
}
