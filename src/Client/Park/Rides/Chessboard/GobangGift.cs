namespace Client;

/// <summary>Keeps a gift at a chessboard turned towards the camera.</summary>
public sealed class GobangGift : Component
{
    protected override void OnAfterFrame()
    {
        if (World.Visuals.MainCamera is { } camera) Transform.Rotation = Angle.Look(-camera.Transform.Forward, camera.Transform.Up);
    }
}
