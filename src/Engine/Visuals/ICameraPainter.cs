namespace Engine;

/// <summary>Draws what a camera sees, where there is something to draw with.</summary>
public interface ICameraPainter
{
    /// <param name="over">Draw over what the picture shows already.</param>
    void Paint(Camera camera, CameraPicture picture, bool over);
}
