using System.Numerics;

namespace Client;

public static partial class Util
{
    private const float ProbeHeight = 10;

    /// <summary>The ground below a position, or the position itself where there is none. Players are no ground.</summary>
    public static Vector3 GetUnderFootingGround(Vector3 position)
    {
        var hits = new List<Hit>();
        World.Current.Physics.RaycastAll(position + Vector3.UnitY * ProbeHeight, -Vector3.UnitY, hits, ProbeHeight * 2);
        foreach (var hit in hits)
            if (hit.Object.Tag != Global.TAG_PLAYER) return hit.Point;
        return position;
    }

    public static void DestroySceneObject(Component? component) => DestroySceneObject(component?.Object);

    public static void DestroySceneObject(SceneObject? thing)
    {
        if (thing.IsAlive()) thing.Destroy();
    }

    /// <summary>Asks the server for its time and sets the game's clock by it.</summary>
    /// <param name="succ">Gets the milliseconds that the answer took.</param>
    public static void PingAndSyncTime(Action<int>? succ = null, Action? error = null)
    {
        var began = TimeUtil.GetLocalTimeStampToMilliseconds();
        GameService.Instance.Ping(
            serverTime =>
            {
                TimeUtil.SyncServerMilliseconds(serverTime);
                succ?.Invoke((int)(TimeUtil.GetLocalTimeStampToMilliseconds() - began));
            },
            error);
    }
}
