namespace Tables;

/// <summary>An effect that racers in the bridge race get from a door or a marsh.</summary>
public sealed class TableBridgeRace_Buff
{
    public const string FILE_PATH = "BridgeRace_Buff";

    public int ID;
    public int Type;
    public int Duration; // Seconds.
    public bool ProtectPlayer;
    public bool Speedup;
    public float SpeedupParam;
    public bool MutiplePickup;
    public float MutiplePickupParam;
    public bool AddBricks;
    public int AddBricksParam;
}
