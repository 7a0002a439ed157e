namespace Client;

public abstract partial class Player
{
    /// <summary>The boat that the player sits in, or none.</summary>
    [NotASetting]
    public Boat? OwnerBoat { get; private set; }

    public bool IsInBoat => OwnerBoat is not null;

    /// <summary>Where a player who is at sea stood before: whoever follows them waits there.</summary>
    public Vector3 TakeBoatPos =>
        OwnerBoat is not { } boat ? default
            : boat.boatData.LeftPlayerUid == playerData.uid ? boat.LeftPlayerTakeBoatPos
            : boat.RightPlayerTakeBoatPos;

    public void GetInBoat(Boat boat) => (OwnerBoat, OwnFacility) = (boat, FacilityType.Tboat);

    public void GetOutBoat() => (OwnerBoat, OwnFacility) = (null, FacilityType.Tidle);
}
