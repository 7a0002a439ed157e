namespace Client;

/// <summary>Passes events of the camera's opening animation to the gobang board.</summary>
public sealed class SubGameGobangCameraAnimation : Component
{
    public SubGameGobangManager? _subGameGobangManager;

    public void SubGameCameraUp() => _subGameGobangManager?.RotateCat();

    public void SubGameCameraEnd() => _subGameGobangManager?.CameraMoveEnd();
}
