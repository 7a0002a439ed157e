namespace Client;

public abstract partial class Player
{
    /// <summary>The chessboard at which the player is sitting, or null.</summary>
    [NotASetting]
    public Gobang? PlayingGobang { get; set; }
}
