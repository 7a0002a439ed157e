namespace Client;

/// <summary>A box that opens and shoots a fireball at each target. A final burst follows the last hit.</summary>
public sealed class Fireworks : Component
{
    private const string Path = "Assets/Art_MiniGame/Content/Eliminate/Prefabs/Props1";
    private const float BallSpeed = 7;

    /// <summary>Seconds until the box appears.</summary>
    public float fireworksDelayTime;
    public SceneObject fireworks;
    public FireworksEndParticleSystem fireworksEnd;
    public SceneObject fireBallTemp;

    /// <summary>The flames from which the fireballs emerge.</summary>
    public Particles fire;

    /// <summary>Launches the fireballs when the box has opened.</summary>
    public FireworksBoxStateHook fireBoxAnim;

    private readonly List<FireBall> fireBalls = [];
    private Random random = null!;
    private IReadOnlyList<Vector3> targets = [];
    private Action<Vector3>? hitCallback;
    private Action<Fireworks>? endCallback;
    private double? fireworksStartTime;

    /// <summary>Shows fireworks that hit each target.</summary>
    /// <param name="random">Random numbers for the fireballs' paths.</param>
    /// <param name="hitCallback">Called with the position of each hit.</param>
    public static void Show(
        Random random, IReadOnlyList<Vector3> targets, float positionZ, Action<Vector3>? hitCallback, Action<Fireworks>? endCallback)
    {
        if (ResourceManager.Instance.LoadSceneObject(Path)?.Get<Fireworks>() is not { } effect) return;
        effect.Transform.Position = new Vector3(0, 0, positionZ);
        (effect.random, effect.targets, effect.hitCallback, effect.endCallback) = (random, targets, hitCallback, endCallback);
    }

    protected override void OnStart()
    {
        fireworksEnd.endCallBack = OnEnd;
        foreach (var target in targets)
        {
            var ball = fireBallTemp.CopyTo(fire.Object);
            ball.IsActive = false;
            var flight = ball.Get<FireBall>()!;
            (flight.target, flight.speed, flight.random, flight.callback) = (target, BallSpeed, random, OnFireballHit);
            fireBalls.Add(flight);
        }
        fireworksStartTime = World.Time.RealNow;
    }

    protected override void OnFrame()
    {
        if (fireworksStartTime is not { } start || World.Time.RealNow - start <= fireworksDelayTime) return;
        fireworksStartTime = null;
        fireworks.IsActive = true;
        fireBoxAnim.endCallBack = LaunchFireballs;
    }

    private void LaunchFireballs()
    {
        fire.Object.IsActive = true;
        foreach (var ball in fireBalls) ball.Show();
    }

    private void OnFireballHit(FireBall ball, Vector3 hitPosition)
    {
        fireBalls.Remove(ball);
        hitCallback?.Invoke(hitPosition);
        ball.Object.Destroy();
        if (fireBalls.Count > 0) return;
        fireworks.IsActive = false;
        fireworksEnd.Play();
    }

    private void OnEnd()
    {
        endCallback?.Invoke(this);
        Object.Destroy();
    }
}
