namespace Client;

public abstract partial class Player
{
    /// <summary>The boat that the player is in, or null if they are ashore.</summary>
    [NotASetting]
    public Boat? OwnerBoat { get; private set; }

    public bool IsInBoat => OwnerBoat is not null;

    /// <summary>Where the player stood before boarding their boat. Players who are following them wait at this position.</summary>
    public Vector3 TakeBoatPos =>
        OwnerBoat is not { } boat ? default
            : boat.boatData.LeftPlayerUid == playerData.uid ? boat.LeftPlayerTakeBoatPos
            : boat.RightPlayerTakeBoatPos;

    public void GetInBoat(Boat boat) => (OwnerBoat, OwnFacility) = (boat, FacilityType.Tboat);

    public void GetOutBoat() => (OwnerBoat, OwnFacility) = (null, FacilityType.Tidle);
}
