using Color = Engine.Color;
using Owner = DefProto.FishIO.Types.OwnerType;

namespace Client;

/// <summary>An arrow at the edge of the screen that points to a fish outside the visible area.</summary>
public sealed class UIFishIndicator : Component
{
    private const float Border = 50;

    public Image IndicatorImage;
    public Color BossColor;
    public Color EnemyColor;
    public Color TeamMateColor;
    public Color NpcColor;

    /// <summary>Marks the fish of the player's teammate, so that colour-blind players recognise it, too.</summary>
    public SceneObject mateMark;

    [NotASetting]
    public FishBase? HostFish { get; private set; }

    public void Init(FishBase fish)
    {
        HostFish = fish;
        // The teammate can also be a resident, whose fish is controlled by the AI.
        mateMark.IsActive = fish is FishPlayer { IsTeamMate: true } or FishAIPlayer { IsTeamMate: true };
        IndicatorImage.Color = fish.fishData.PlayerType switch
        {
            Owner.Pplayer => fish switch
            {
                _ when mateMark.IsActive => TeamMateColor,
                FishPlayer or FishAIPlayer => EnemyColor,
                _ => Color.Clear,
            },
            Owner.Pnpc => NpcColor,
            Owner.Pboss => BossColor,
            _ => Color.Clear,
        };
    }

    public void PointToFish(Camera camera)
    {
        if (!HostFish.IsAlive()) return;
        var position = HostFish.Transform.Position;
        Object.IsActive = !Util.IsWorldPosInScreen(position, camera);
        if (!Object.IsActive) return;
        var half = camera.ScreenSize / 2;
        var screenPoint = camera.ToScreen(position);
        var direction = Maths.Normalize(new Vector2(screenPoint.X, screenPoint.Y) - half);
        var rect = Get<UIRect>()!;
        var edgePoint = CornerPlace.FindVisiblePosition(
            World, half + direction * GetDistanceToScreenEdge(direction, half), rect.Actual.Y / 2);
        rect.Offset = rect.Parent!.FromSurface(edgePoint);
        var angle = MathF.Atan2(direction.Y, direction.X) * Angle.ToDegrees - 90;
        Transform.LocalAngles = new Vector3(0, 0, angle);
        // Keep the heart on the arrow upright when the arrow turns.
        mateMark.Transform.LocalAngles = new Vector3(0, 0, -angle);
    }

    private static float GetDistanceToScreenEdge(Vector2 direction, Vector2 halfScreenSize) =>
        direction.X == 0 || MathF.Abs(direction.Y / direction.X) > halfScreenSize.Y / halfScreenSize.X
            ? MathF.Abs((halfScreenSize.Y - Border) / direction.Y)
            : MathF.Abs((halfScreenSize.X - Border) / direction.X);
}
