namespace Client;

/// <summary>What a class that is marked with <see cref="RidesAttribute"/> knows.</summary>
/// <typeparam name="TState">How one such ride stands, as the server pushes it.</typeparam>
public interface IRide<TState>
{
    /// <summary>Who is on a ride.</summary>
    static abstract IEnumerable<long> Riders(TState state);
}
