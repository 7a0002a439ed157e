using DefProto;

namespace Client;

/// <summary>The plane of an airdrop. It crosses the park in a straight line, and its position depends on the server's clock.</summary>
public sealed class JewelPlane : Component
{
    public const float MaxDistance = 1500;

    /// <summary>The visible model of the plane.</summary>
    public SceneObject body;
    public SoundSource audioSource;

    private AirdropState.Types.Plane info = new();
    private Vector3 startPos;
    private Vector3 way = Vector3.UnitZ;

    /// <summary>Returns how far the plane has flown over the park, in units. The result is negative before the plane appears.</summary>
    public static float GetFlownDistance(AirdropState.Types.Plane plane, long serverTime) =>
        (serverTime - plane.EnterTimestamp) / 1000f * plane.Speed;

    public void InitData(AirdropState.Types.Plane plane)
    {
        info = plane;
        startPos = plane.EnterPos;
        // Fly towards the place where the last box is dropped.
        if (plane.Boxes.MaxBy(box => box.DropTimestamp)?.DropFallPos is { } drop
            && new Vector3(drop.X, startPos.Y, drop.Z) - startPos is var line
            && line.LengthSquared() > 0)
            way = Vector3.Normalize(line);
        Transform.Position = startPos;
        Transform.LookAt(startPos + way);
        body.IsActive = false;
    }

    protected override void OnFrame()
    {
        var flown = GetFlownDistance(info, TimeUtil.GetServerTimeStampToMilliseconds_FromCache());
        if (flown < 0) return;
        if (flown > MaxDistance)
        {
            Object.Destroy();
            return;
        }
        Transform.Position = startPos + way * flown;
        if (body.IsActive) return;
        body.IsActive = true;
        audioSource.Play();
    }
}
