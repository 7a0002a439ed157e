namespace Client;

public abstract partial class Player
{
    /// <summary>The chessboard that the player sits at, or none.</summary>
    [NotASetting]
    public Gobang? PlayingGobang { get; set; }
}
