namespace Server;

/// <summary>
/// Something that keeps a resident busy, such as a ride, a duel or a game. When it's over, <see cref="Occupies"/> returns false.
/// </summary>
internal interface IOccupation
{
    bool Occupies(Resident resident);
}
