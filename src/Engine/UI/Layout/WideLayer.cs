using System.Numerics;

namespace Engine;

/// <summary>A layer for UI that was designed for wide screens. It keeps its usual size during games for upright screens.</summary>
public sealed class WideLayer : Component
{
    protected override void OnEnable()
    {
        World.Surface.Changed += UpdateScale;
        UpdateScale();
    }

    protected override void OnDisable() => World.Surface.Changed -= UpdateScale;

    private void UpdateScale()
    {
        var scale = World.Surface.WideScale;
        Transform.LocalScale = new Vector3(scale, scale, 1);
        Get<UIRect>()!.Size = World.Surface.Size * (1 / scale - 1);
    }
}
