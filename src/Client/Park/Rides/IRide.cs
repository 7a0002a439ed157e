namespace Client;

/// <summary>Tells who is on a ride. Classes with the <see cref="RidesAttribute"/> implement this interface.</summary>
/// <typeparam name="TState">The state of one ride, as the server sends it.</typeparam>
public interface IRide<TState>
{
    /// <summary>Returns the uids of the players and residents on a ride.</summary>
    static abstract IEnumerable<long> Riders(TState state);
}
