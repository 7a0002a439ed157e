namespace Tables;

/// <summary>A boat in the sea battle. Its speed and acceleration depend on its level.</summary>
public sealed class TableBoat_Ship
{
    public const string FILE_PATH = "Boat_Ship";

    public int ID;
    public string? Name;
    public int ColorType;
    public string? ColorStr;
    public int Hp;
    public float[]? ForwardSpeedMax;
    public float[]? ForwardAcceleration;
    public float[]? BackwardSpeedMax;
    public float[]? BackwardAcceleration;
    public float GearDownAcceleration;
    public float Rotation; // Turning speed, in degrees per second.
}
