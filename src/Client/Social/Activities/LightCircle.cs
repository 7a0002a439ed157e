namespace Client;

/// <summary>A circle of stars that wanders along its tracks. All clients and the server reckon its place from the time alone.</summary>
public sealed class LightCircle : Component
{
    private const string Effect = "Assets/Art_Demo/Effects/Prefab/circle_star.prefab";
    private const double PointTime = 1;

    private StarLightPath path = new([]);
    private Player? checkPlayer;
    private Action<LightCircle>? checkCallback;
    private double startTime;
    private double? lastInCircle;

    [NotASetting]
    public int circleId { get; private set; }

    /// <param name="player">Whose stay in the circle counts.</param>
    /// <param name="callback">Called for each full second of it.</param>
    /// <returns>None without a track that leads anywhere.</returns>
    public static LightCircle? Create(List<int> trackIds, int circleId, Player? player, Action<LightCircle>? callback)
    {
        var path = new StarLightPath(trackIds.Select(TableManager.Instance.GetStarLightTrackByID));
        if (path.LeadsNowhere || ResourceManager.Instance.LoadSceneObject(Effect) is not { } effect) return null;
        var circle = effect.Add<LightCircle>();
        (circle.path, circle.circleId) = (path, circleId);
        circle.startTime = circle.World.Time.RealNow - Elapsed;
        circle.CheckIn(player, callback);
        circle.Move();
        return circle;
    }

    public void CheckIn(Player? player, Action<LightCircle>? callback) => (checkPlayer, checkCallback) = (player, callback);

    protected override void OnFrame()
    {
        Check();
        Move();
    }

    private static double Elapsed => DataManager.Instance.gameStartData is { } game
        ? Math.Max(TimeUtil.GetServerTimeStampToMilliseconds() - game.StartTime, 0) / 1000.0
        : 0;

    private void Check()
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
        else if (now - since >= PointTime)
        {
            lastInCircle = null;
            checkCallback?.Invoke(this);
        }
    }

    private void Move() => Transform.Position = path.At(World.Time.RealNow - startTime);
}
