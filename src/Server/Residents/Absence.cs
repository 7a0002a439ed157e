namespace Server;

/// <summary>Somebody plays elsewhere under the uid that a player knows them by: they are not in the park as long as that takes.</summary>
internal sealed class Absence(Resident self) : IOccupation
{
    public bool Keeps(Resident resident) => self.IsBusy;
}
