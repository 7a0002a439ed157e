using System.Numerics;

namespace Engine;

/// <summary>Shows windows that were made for wide screens as large as ever, also before a game that was made for upright ones.</summary>
public sealed class WideLayer : Component
{
    protected override void OnEnable()
    {
        World.Surface.Changed += Fit;
        Fit();
    }

    protected override void OnDisable() => World.Surface.Changed -= Fit;

    private void Fit()
    {
        var scale = World.Surface.WideScale;
        Transform.LocalScale = new Vector3(scale, scale, 1);
        Get<UIRect>()!.Size = World.Surface.Size * (1 / scale - 1);
    }
}
