namespace Tables;

/// <summary>An area of the park in which treasure boxes land.</summary>
public sealed class TableParkAirdropArea
{
    public const string FILE_PATH = "ParkAirdropArea";

    public int ID;
    public float[][]? Rect; // Two opposite corners, each as [x, z].
}
