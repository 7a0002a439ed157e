namespace Server;

/// <summary>
/// Something that keeps a resident busy, such as a ride, a duel or a game. It ends by itself as soon as <see cref="Occupies"/> returns
/// false.
/// </summary>
internal interface IOccupation
{
    bool Occupies(Resident resident);
}
