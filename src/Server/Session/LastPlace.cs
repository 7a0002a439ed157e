using DefProto;

namespace Server;

/// <summary>Where and when a player was last in a public scene. It's saved with their account.</summary>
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
