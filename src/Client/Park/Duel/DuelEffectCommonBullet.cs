namespace Client;

/// <summary>An object that appears when a player uses a skill in a duel, such as a flying shot or a cannon.</summary>
public sealed class DuelEffectCommonBullet : Component
{
    private const int ExplosionTime = 2000;

    private Vector3 startPos;
    private Vector3 middlePos;
    private Vector3 endPos;
    private Vector3 forward;
    private float duration;
    private float delay;
    private float timer;
    private float curvyHeight;
    private bool isRunning;
    private bool isDelay;
    private Action? callback;
    private string ExplosionEffectPath = "";
    private SceneObject PrefabGo;

    /// <summary>Shows the object, or returns null without running the callback if the prefab doesn't exist.</summary>
    /// <param name="explosionPath">The explosion at the end, or an empty string for none.</param>
    /// <param name="height">How far the path is curved upwards, or 0 for a straight path.</param>
    /// <param name="forward">The direction in which the object points. By default, this is the direction of flight.</param>
    public static DuelEffectCommonBullet? Play(
        Vector3 startPos, Vector3 endPos, float duration, string prefabPath, string explosionPath = "", float delay = 0, float height = 0,
        Vector3 forward = default, Action? callback = null)
    {
        if (ResourceManager.Instance.LoadSceneObject(prefabPath) is not { } model) return null;
        var bullet = new SceneObject("DuelEffectBullet").Add<DuelEffectCommonBullet>();
        model.SetParent(bullet.Object);
        (bullet.PrefabGo, bullet.startPos, bullet.endPos, bullet.duration, bullet.delay, bullet.curvyHeight) =
            (model, startPos, endPos, duration, delay, height);
        bullet.middlePos = (startPos + endPos) / 2 + new Vector3(0, height, 0);
        bullet.forward = forward != default ? forward : Maths.Normalize(endPos - startPos);
        (bullet.callback, bullet.ExplosionEffectPath) = (callback, explosionPath);
        bullet.play();
        return bullet;
    }

    /// <summary>Shows an explosion at a position for a short time.</summary>
    internal static void ShowExplosion(string path, Vector3 position)
    {
        if (path.Length == 0 || ResourceManager.Instance.LoadSceneObject(path) is not { } explosion) return;
        explosion.Transform.Position = position;
        explosion.DestroyAfter(ExplosionTime);
    }

    public void play()
    {
        (isRunning, timer, isDelay) = (true, 0, delay > 0);
        Transform.Position = startPos;
        if (forward != default) Transform.Rotation = Angle.Look(forward);
        PrefabGo.IsActive = !isDelay;
    }

    protected override void OnFrame()
    {
        if (!isRunning) return;
        if (isDelay)
        {
            delay -= World.Time.Delta;
            if (delay > 0) return;
            isDelay = false;
            PrefabGo.IsActive = true;
            return;
        }
        timer += World.Time.Delta;
        var share = duration > 0 ? Math.Clamp(timer / duration, 0, 1) : 1;
        Transform.Position = curvyHeight != 0
            ? Util.GetCurvePos(startPos, middlePos, endPos, share)
            : Vector3.Lerp(startPos, endPos, share);
        if (share < 1) return;
        isRunning = false;
        ShowExplosion(ExplosionEffectPath, Transform.Position);
        Object.Destroy();
        callback?.Invoke();
    }
}
