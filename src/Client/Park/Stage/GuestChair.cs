namespace Client;

/// <summary>A guest's seat beside the stage.</summary>
public sealed class GuestChair : Component
{
    public int ID;

    /// <summary>Who sits there.</summary>
    [NotASetting]
    public Player? SitDownPlayer;

    public bool IsFree => Object.IsActive && !SitDownPlayer.IsAlive();

    private SceneObject Seat => Object.Find("sit") ?? Object;

    public Vector3 SitPosition => Seat.Transform.Position;

    public Quaternion SitRotation => Seat.Transform.Rotation;

    /// <summary>Whether somebody else sits here: nothing tells so but that they stay right on the chair.</summary>
    public bool IsUnder(OtherPlayer guest) =>
        guest.playerData.speed == 0 && Vector3.DistanceSquared(SitPosition, guest.Transform.Position) < 0.01f;
}
