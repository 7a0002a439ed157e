using DefProto;

namespace Server;

/// <summary>Where a player stood when they left a scene that is open to all, and when that was.</summary>
public sealed class LastPlace
{
    public string Type = "";
    public long SceneUid;
    public DateTimeOffset Left;
    public float X;
    public float Y;
    public float Z;
    public float Rotation;

    internal PlayerTransform Transform => new() { Position = new Vector3(X, Y, Z), Rotation = Rotation };
}
