namespace Client;

/// <summary>A chair beside the stage, for players who are listening to the singers.</summary>
public sealed class GuestChair : Component
{
    public int ID;

    /// <summary>The player who is sitting on the chair.</summary>
    [NotASetting]
    public Player? SitDownPlayer;

    public bool IsFree => Object.IsActive && !SitDownPlayer.IsAlive();

    private SceneObject Seat => Object.Find("sit") ?? Object;

    public Vector3 SitPosition => Seat.Transform.Position;

    public Quaternion SitRotation => Seat.Transform.Rotation;

    /// <summary>Returns whether a player is sitting on this chair, judging by their position.</summary>
    public bool IsOccupiedBy(OtherPlayer player) =>
        player.playerData.speed == 0 && Vector3.DistanceSquared(SitPosition, player.Transform.Position) < 0.01f;
}
