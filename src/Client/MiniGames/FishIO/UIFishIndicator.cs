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
        // The teammate can also be a resident, a character controlled by the server.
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

    public void Follow(Camera camera)
    {
        if (!HostFish.IsAlive()) return;
        var position = HostFish.Transform.Position;
        Object.IsActive = !Util.IsWorldPosInScreen(position, camera);
        if (!Object.IsActive) return;
        var half = camera.ScreenSize / 2;
        var seen = camera.ToScreen(position);
        var way = Maths.Normalize(new Vector2(seen.X, seen.Y) - half);
        var rect = Get<UIRect>()!;
        var place = CornerPlace.FindSeen(World, half + way * DistanceToFrame(way, half), rect.Actual.Y / 2);
        rect.Offset = rect.Parent!.FromSurface(place);
        var turn = MathF.Atan2(way.Y, way.X) * Angle.ToDegrees - 90;
        Transform.LocalAngles = new Vector3(0, 0, turn);
        // Keep the heart on the arrow upright when the arrow turns.
        mateMark.Transform.LocalAngles = new Vector3(0, 0, -turn);
    }

    private static float DistanceToFrame(Vector2 way, Vector2 half) =>
        way.X == 0 || MathF.Abs(way.Y / way.X) > half.Y / half.X
            ? MathF.Abs((half.Y - Border) / way.Y)
            : MathF.Abs((half.X - Border) / way.X);
}
