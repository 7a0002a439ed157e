using DefProto;

namespace Client;

/// <summary>A plane that crosses the park in a straight line, by the server's clock.</summary>
public sealed class JewelPlane : Component
{
    public const float MaxDistance = 1500;

    /// <summary>What is seen of the plane.</summary>
    public SceneObject body;
    public SoundSource audioSource;

    private AirdropState.Types.Plane info = new();
    private Vector3 startPos;
    private Vector3 way = Vector3.UnitZ;

    /// <summary>How far a plane has flown; less than nothing before it enters.</summary>
    public static float Flown(AirdropState.Types.Plane plane, long now) => (now - plane.EnterTimestamp) / 1000f * plane.Speed;

    public void InitData(AirdropState.Types.Plane plane)
    {
        info = plane;
        startPos = plane.EnterPos;
        // It flies to where the last box drops, and on.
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
        var flown = Flown(info, TimeUtil.GetServerTimeStampToMilliseconds_FromCache());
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
