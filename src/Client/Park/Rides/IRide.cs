namespace Client;

/// <summary>Finds the riders in a ride's state. Every class with the <see cref="RidesAttribute"/> implements this.</summary>
/// <typeparam name="TState">The state of one ride, as the server sends it.</typeparam>
public interface IRide<TState>
{
    /// <summary>Returns the uids of the players and residents on a ride.</summary>
    static abstract IEnumerable<long> GetRiderUids(TState state);
}
