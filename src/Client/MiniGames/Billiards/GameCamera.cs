namespace Client;

/// <summary>Fits the table into the screen.</summary>
public sealed class GameCamera : Component
{
    protected override void OnCreate()
    {
        var surface = World.Surface;
        Get<Camera>()!.HalfHeight = MathF.Max(MathF.Round(surface.Height / surface.Width, 2) * 4.3875f, 7.8f);
    }
}
