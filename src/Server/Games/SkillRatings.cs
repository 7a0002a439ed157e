namespace Server;

/// <summary>
/// How strong players are at a game: by how much more often they have won than lost lately. Residents play accordingly, in every lobby, so
/// that rounds stay open.
/// </summary>
/// <param name="least">How far it falls.</param>
/// <param name="most">How far it rises.</param>
internal sealed class SkillRatings(int least, int most)
{
    private readonly Dictionary<long, int> known = [];

    /// <summary>That of the weakest among some; 0 for who is new.</summary>
    public int Of(IEnumerable<Player> players) =>
        players.Where(player => player is not Resident).Select(player => known.GetValueOrDefault(player.Uid)).DefaultIfEmpty().Min();

    /// <summary>A round is decided. Players among themselves show nothing of it.</summary>
    public void Learn(IReadOnlyCollection<Player> players, Func<Player, bool> hasWon)
    {
        if (!players.Any(player => player is Resident)) return;
        foreach (var player in players.Where(player => player is not Resident))
            known[player.Uid] = Math.Clamp(known.GetValueOrDefault(player.Uid) + (hasWon(player) ? 1 : -1), least, most);
    }
}
