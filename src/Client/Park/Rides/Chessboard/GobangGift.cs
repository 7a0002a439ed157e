namespace Client;

/// <summary>Keeps a gift at a chessboard turned to whoever looks.</summary>
public sealed class GobangGift : Component
{
    protected override void OnAfterFrame()
    {
        if (World.Visuals.Main is { } camera) Transform.Rotation = Angle.Look(-camera.Transform.Forward, camera.Transform.Up);
    }
}
