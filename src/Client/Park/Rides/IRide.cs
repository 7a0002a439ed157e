namespace Client;

/// <summary>Reads the riders from a ride's state. Every class with the <see cref="RidesAttribute"/> implements this interface.</summary>
public interface IRide<TState>
{
    /// <summary>Returns the uids of the players and residents on a ride.</summary>
    static abstract IEnumerable<long> GetRiderUids(TState state);
}
