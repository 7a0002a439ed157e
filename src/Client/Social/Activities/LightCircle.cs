namespace Client;

/// <summary>A circle of stars that moves along a path. All clients and the server calculate the same position from the time.</summary>
public sealed class LightCircle : Component
{
    private const string Effect = "Assets/Art_Demo/Effects/Prefab/circle_star.prefab";
    private const double SecondsPerPoint = 1;

    private StarLightPath path = new([]);
    private Player? checkPlayer;
    private Action<LightCircle>? checkCallback;
    private double startTime;
    private double? lastInCircle;

    [NotASetting]
    public int circleId { get; private set; }

    /// <summary>Creates a circle that moves along the given tracks. Returns null if they contain no path.</summary>
    /// <param name="player">The player who earns points in the circle, or null for spectators.</param>
    /// <param name="onPointEarned">Runs after each full second that the player has spent in the circle.</param>
    public static LightCircle? Create(List<int> trackIds, int circleId, Player? player, Action<LightCircle>? onPointEarned)
    {
        var path = new StarLightPath(trackIds.Select(TableManager.Instance.GetStarLightTrackByID));
        if (path.IsEmpty || ResourceManager.Instance.LoadSceneObject(Effect) is not { } effect) return null;
        var circle = effect.Add<LightCircle>();
        (circle.path, circle.circleId) = (path, circleId);
        circle.startTime = circle.World.Time.RealNow - Elapsed;
        circle.CheckIn(player, onPointEarned);
        circle.UpdatePosition();
        return circle;
    }

    public void CheckIn(Player? player, Action<LightCircle>? onPointEarned) => (checkPlayer, checkCallback) = (player, onPointEarned);

    protected override void OnFrame()
    {
        CountTimeInCircle();
        UpdatePosition();
    }

    private static double Elapsed => DataManager.Instance.gameStartData is { } game
        ? Math.Max(TimeUtil.GetServerTimeStampToMilliseconds() - game.StartTime, 0) / 1000.0
        : 0;

    private void CountTimeInCircle()
    {
        if (checkPlayer is not { IsAlive: true } player) return;
        var now = World.Time.RealNow;
        if (Vector3.Distance(player.Transform.Position, Transform.Position) > StarLightPath.Radius)
        {
            lastInCircle = null;
        }
        else if (lastInCircle is not { } since)
        {
            lastInCircle = now;
        }
        else if (now - since >= SecondsPerPoint)
        {
            lastInCircle = null;
            checkCallback?.Invoke(this);
        }
    }

    private void UpdatePosition() => Transform.Position = path.GetPosition(World.Time.RealNow - startTime);
}
