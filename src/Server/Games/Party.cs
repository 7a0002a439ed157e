namespace Server;

/// <summary>
/// Those who have been in a lobby together. They stay a party on the way out of a game, when some leave it earlier than others, and meet
/// again in one lobby, as they sat before.
/// </summary>
internal sealed class Party
{
    /// <summary>By uid: who sat where in their last round, -1 for who watched it.</summary>
    private readonly Dictionary<long, int> seats = [];

    /// <summary>By uid: those who have played and have not been in a lobby since.</summary>
    private readonly HashSet<long> returning = [];

    /// <summary>Uids of players who watch by choice, and get no seat until they ask for one.</summary>
    private readonly HashSet<long> spectators = [];

    public IEnumerable<long> Returning => returning;

    /// <summary>By uid: those of the last round, the first who came before it first.</summary>
    private List<long> arrivalOrder = [];

    /// <summary>A round begins.</summary>
    /// <param name="seatOf">Where a player sits; -1 for who watches.</param>
    /// <param name="isFull">
    /// Whether players have all the seats. Otherwise, a player who has given up theirs wants to watch, and has not made room for somebody.
    /// </param>
    public void Begin(IEnumerable<Player> players, Func<Player, int> seatOf, bool isFull)
    {
        if (!isFull) spectators.UnionWith(players.Where(player => seatOf(player) < 0 && !Includes(player)).Select(player => player.Uid));
        arrivalOrder = [.. players.OrderBy(RankOf).Select(player => player.Uid)];
        foreach (var player in players)
        {
            var seat = seats[player.Uid] = seatOf(player);
            if (seat >= 0) returning.Add(player.Uid);
        }
    }

    /// <summary>Who came earlier has a lower one; all who are new have the same.</summary>
    public int RankOf(Player player) => arrivalOrder.IndexOf(player.Uid) is >= 0 and var rank ? rank : int.MaxValue;

    /// <summary>Somebody has come to a round; who has played in it before watches as a player.</summary>
    /// <returns>Whether they are new.</returns>
    public bool AddSpectator(Player player) => seats.TryAdd(player.Uid, -1);

    /// <summary>Somebody gives up their seat: until the next round nobody offers them one.</summary>
    public void ForgetSeat(Player player) => seats.Remove(player.Uid);

    /// <summary>The player asks for a seat, or has gone back to the park.</summary>
    public void StopSpectating(Player player) => spectators.Remove(player.Uid);

    public bool SpectatesByChoice(Player player) => spectators.Contains(player.Uid);

    /// <summary>Whether the player had no seat in the last round, and would have liked one.</summary>
    public bool WantedSeat(Player player) => seats.GetValueOrDefault(player.Uid) < 0 && !SpectatesByChoice(player);

    /// <summary>Whether the player has been in one of the party's rounds, and has not given up their seat since.</summary>
    public bool Includes(Player player) => seats.ContainsKey(player.Uid);

    /// <summary>Whether both have had a seat in the party's rounds.</summary>
    public bool HavePlayedTogether(Player one, Player other) => LastSeatOf(one) >= 0 && LastSeatOf(other) >= 0;

    /// <summary>Where the player sat last; -1 for nowhere.</summary>
    public int LastSeatOf(Player player) => seats.GetValueOrDefault(player.Uid, -1);

    /// <summary>A player is in a lobby again.</summary>
    /// <returns>False for who comes from elsewhere.</returns>
    public bool OnReturned(Player player) => returning.Remove(player.Uid);
}
