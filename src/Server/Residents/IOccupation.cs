namespace Server;

/// <summary>
/// What a resident does besides strolling: a ride, a duel, a game. It says itself whether it still keeps them, so that nobody has to set
/// them free.
/// </summary>
internal interface IOccupation
{
    bool Occupies(Resident resident);
}
