namespace Client;

/// <summary>The name over a fish.</summary>
public sealed class UIFishTip : Component
{
    private const float Height = 1.5f;

    public Text NameText;

    [NotASetting]
    public FishBase? HostFish { get; private set; }

    public void Init(FishBase fish)
    {
        HostFish = fish;
        NameText.Value = fish.fishData.PlayerName;
    }

    public void Follow(Camera camera)
    {
        if (!HostFish.IsAlive()) return;
        var point = HostFish.Transform.Position + new Vector3(0, Height, 0);
        Object.IsActive = NameText.Value.Length > 0 && Util.IsWorldPosInScreen(point, camera);
        if (!Object.IsActive) return;
        var seen = camera.ToScreen(point);
        var rect = Get<UIRect>()!;
        rect.Offset = rect.Parent!.FromSurface(new Vector2(seen.X, seen.Y));
    }
}
