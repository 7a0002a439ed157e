namespace Client;

/// <summary>Tells the gobang board how far the camera's opening animation has got.</summary>
public sealed class SubGameGobangCameraAnimation : Component
{
    public SubGameGobangManager? _subGameGobangManager;

    public void SubGameCameraUp() => _subGameGobangManager?.RotateCat();

    public void SubGameCameraEnd() => _subGameGobangManager?.CameraMoveEnd();
}
