namespace Client;

/// <summary>A mark over a thing that the player can use, seen from nearby.</summary>
[RunsAt(20)]
public sealed class InteractiveTip : Component
{
    private const float Farthest = 8;

    public SceneObject content;
    public Text label;

    private SceneObject target;
    private string itemType = "";

    public void InitData(SceneObject target, string itemType)
    {
        this.target = target;
        this.itemType = itemType;
        content.IsActive = false;
    }

    public void OnClick() => GameManager.Instance.Tap(itemType, target);

    protected override void OnAfterFrame()
    {
        var point = target.IsAlive() ? target.Transform.Position + new Vector3(0, 1.6f, 0) : default;
        var visible = target.IsAlive() && target.IsActiveInTree
            && GameManager.Instance.selfPlayer is { } self && Vector3.Distance(self.Transform.Position, target.Transform.Position) < Farthest
            && World.Visuals.Main is { } camera && camera.Sees(point);
        content.IsActive = visible;
        if (!visible) return;
        var screen = World.Visuals.Main!.ToScreen(point);
        Transform.Position = World.Ui.ToWorld(new Vector2(screen.X, screen.Y));
    }
}
