namespace Server;

/// <summary>
/// Players who come from the same lobby. They may leave a game at different times, but meet again in one lobby and get their old seats
/// back.
/// </summary>
internal sealed class Party
{
    /// <summary>Seats of the last round by player uid, or -1 for players who watched it.</summary>
    private readonly Dictionary<long, int> seats = [];

    /// <summary>Uids of players who have played a round and haven't returned to a lobby yet.</summary>
    private readonly HashSet<long> returning = [];

    /// <summary>Uids of players who want to watch. They get no seat until they ask for one.</summary>
    private readonly HashSet<long> spectators = [];

    public IEnumerable<long> Returning => returning;

    /// <summary>Uids of the players and spectators of the last round, in the order in which they joined the party.</summary>
    private List<long> arrivalOrder = [];

    /// <summary>Remembers who plays and who watches when a round begins.</summary>
    /// <param name="getSeat">Returns a player's seat, or -1 for a spectator.</param>
    /// <param name="isFull">Whether human players have taken all the seats. If not, anyone who has given up their seat is assumed to want
    /// to watch.</param>
    public void OnRoundStarted(IEnumerable<Player> players, Func<Player, int> getSeat, bool isFull)
    {
        if (!isFull) spectators.UnionWith(players.Where(player => getSeat(player) < 0 && !Includes(player)).Select(player => player.Uid));
        arrivalOrder = [.. players.OrderBy(GetArrivalRank).Select(player => player.Uid)];
        foreach (var player in players)
        {
            var seat = seats[player.Uid] = getSeat(player);
            if (seat >= 0) returning.Add(player.Uid);
        }
    }

    /// <summary>Returns a player's position in the order of arrival. New players all get the same, highest number.</summary>
    public int GetArrivalRank(Player player) => arrivalOrder.IndexOf(player.Uid) is >= 0 and var rank ? rank : int.MaxValue;

    /// <summary>Adds a player as a spectator, unless they already belong to the party.</summary>
    /// <returns>Whether the player is new.</returns>
    public bool AddSpectator(Player player) => seats.TryAdd(player.Uid, -1);

    /// <summary>Forgets the seat that a player has given up, so that they aren't offered a seat again before the next round.</summary>
    public void ForgetSeat(Player player) => seats.Remove(player.Uid);

    /// <summary>Forgets that a player wanted to watch, because they have asked for a seat or left the party.</summary>
    public void ForgetWishToSpectate(Player player) => spectators.Remove(player.Uid);

    public bool SpectatesByChoice(Player player) => spectators.Contains(player.Uid);

    /// <summary>Returns whether a player had no seat in the last round, but wanted to play.</summary>
    public bool HadToSpectate(Player player) => seats.GetValueOrDefault(player.Uid) < 0 && !SpectatesByChoice(player);

    /// <summary>Returns whether a player has been in one of the party's rounds and hasn't given up their seat since.</summary>
    public bool Includes(Player player) => seats.ContainsKey(player.Uid);

    /// <summary>Returns whether two players have both had a seat in the party's rounds.</summary>
    public bool HavePlayedTogether(Player one, Player other) => GetLastSeat(one) >= 0 && GetLastSeat(other) >= 0;

    /// <summary>Returns a player's seat in the last round, or -1 if they had none.</summary>
    public int GetLastSeat(Player player) => seats.GetValueOrDefault(player.Uid, -1);

    /// <summary>Records that a player is in a lobby again.</summary>
    /// <returns>Whether they have come back from one of the party's rounds.</returns>
    public bool TryMarkReturned(Player player) => returning.Remove(player.Uid);
}
