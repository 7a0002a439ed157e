/*
 * Init ties the tag to a fish and sets its text and colour, and then UIFishIOMain calls
 * MoveAboveFish after each frame to keep it over that fish.
 */
using Color = Engine.Color;

namespace Client;

/// <summary>The name above a fish in the arena.</summary>
public sealed class UIFishTip : Component
{
    private const float Height = 1.5f;

    private static readonly Color Own = new(1, 0.82f, 0.3f);
    private static readonly Color Mate = new(0.45f, 0.95f, 0.6f);

    public Text NameText;

    [NotASetting]
    public FishBase? HostFish { get; private set; }

    public void Init(FishBase fish)
    {
        HostFish = fish;
        NameText.Value = fish.fishData.PlayerName;
        Get<NameTag>()!.IsOwn = fish is FishPlayer { IsSelf: true };
        // Fish of opponents, residents and the boss keep the colour from the prefab.
        if (fish is FishPlayer { IsSelf: true }) NameText.Color = Own;
        else if (fish is FishPlayer { IsTeamMate: true } or FishAIPlayer { IsTeamMate: true }) NameText.Color = Mate;
    }

    public void MoveAboveFish(Camera camera)
    {
        // Once its fish is gone, the tag is left alone until RemoveFishTip destroys it.
        if (!HostFish.IsAlive()) return;
        var point = HostFish.Transform.Position + new Vector3(0, Height, 0);
        Get<NameTag>()!.MoveAboveHead(camera, point, NameText.Value.Length > 0 && Util.IsWorldPosInScreen(point, camera));
    }
}
