namespace Server;

/// <summary>
/// Players who have left a lobby together for a game. After the game, they meet in one lobby again, and get their old seats back.
/// </summary>
internal sealed class Party
{
    /// <summary>Each player's seat in the last round by uid, or -1 for spectators.</summary>
    private readonly Dictionary<long, int> seats = [];

    /// <summary>
    /// When players who had a seat left the last round, by uid, or null if they haven't left it yet. Players who have returned to a lobby
    /// since then aren't included.
    /// </summary>
    private readonly Dictionary<long, DateTimeOffset?> roundExits = [];

    /// <summary>Uids of players who want to watch. They get no seat until they ask for one.</summary>
    private readonly HashSet<long> spectators = [];

    /// <summary>Uids of the players and spectators of the last round, in the order in which they joined the party.</summary>
    private List<long> arrivalOrder = [];

    /// <summary>Remembers who plays and who watches when a round begins.</summary>
    /// <param name="getSeat">Returns a player's seat, or -1 for a spectator.</param>
    /// <param name="isFull">Whether human players have taken all the seats. If not, players who have given up their seat are assumed to
    /// want to watch.</param>
    public void OnRoundStarted(IEnumerable<Player> players, Func<Player, int> getSeat, bool isFull)
    {
        if (!isFull) spectators.UnionWith(players.Where(player => getSeat(player) < 0 && !Includes(player)).Select(player => player.Uid));
        arrivalOrder = [.. players.OrderBy(GetArrivalRank).Select(player => player.Uid)];
        foreach (var player in players)
        {
            var seat = seats[player.Uid] = getSeat(player);
            if (seat >= 0) roundExits[player.Uid] = null;
        }
    }

    /// <summary>
    /// Gives everyone who has taken part in a round the full time to return, even if they left early. Players who had left before it began
    /// get no more time.
    /// </summary>
    public void OnRoundEnded(DateTimeOffset begin, DateTimeOffset end)
    {
        foreach (var (uid, exit) in roundExits)
            if (exit is null || exit >= begin) roundExits[uid] = end;
    }

    /// <summary>Remembers when a player has left a round.</summary>
    public void OnRoundLeft(Player player, DateTimeOffset now)
    {
        if (roundExits.ContainsKey(player.Uid)) roundExits[player.Uid] ??= now;
    }

    /// <summary>
    /// Returns the uids of players who haven't returned to a lobby since the last round. Those who left it before the given time don't
    /// count.
    /// </summary>
    public IEnumerable<long> FindReturning(DateTimeOffset earliestExit) =>
        roundExits.Where(exit => exit.Value is null || exit.Value > earliestExit).Select(exit => exit.Key);

    /// <summary>Returns a player's position in the order of arrival. All new players share the last position.</summary>
    public int GetArrivalRank(Player player) => arrivalOrder.IndexOf(player.Uid) is >= 0 and var rank ? rank : int.MaxValue;

    /// <summary>Adds a player as a spectator. Returns false if they already belong to the party.</summary>
    public bool AddSpectator(Player player) => seats.TryAdd(player.Uid, -1);

    /// <summary>Forgets the seat that a player has given up, so that they aren't offered a seat again before the next round.</summary>
    public void ForgetSeat(Player player) => seats.Remove(player.Uid);

    /// <summary>Forgets that a player wanted to watch, because they have asked for a seat or left the party.</summary>
    public void ForgetWishToSpectate(Player player) => spectators.Remove(player.Uid);

    public bool SpectatesByChoice(Player player) => spectators.Contains(player.Uid);

    /// <summary>Returns whether a player had no seat in the last round, but wanted to play.</summary>
    public bool HadToSpectate(Player player) => seats.GetValueOrDefault(player.Uid) < 0 && !SpectatesByChoice(player);

    /// <summary>Returns whether the party remembers a player's last seat, or remembers that they had none.</summary>
    public bool Includes(Player player) => seats.ContainsKey(player.Uid);

    /// <summary>Returns whether both players had a seat in the last round.</summary>
    public bool HavePlayedTogether(Player one, Player other) => GetLastSeat(one) >= 0 && GetLastSeat(other) >= 0;

    /// <summary>Returns a player's seat in the last round, or -1 if they had none.</summary>
    public int GetLastSeat(Player player) => seats.GetValueOrDefault(player.Uid, -1);

    /// <summary>
    /// Records that a player is in a lobby or in the park again. Returns whether they have come back from one of the party's rounds.
    /// </summary>
    public bool TryMarkReturned(Player player) => roundExits.Remove(player.Uid);
}
