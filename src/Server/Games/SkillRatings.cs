namespace Server;

/// <summary>
/// Rates the players of a mini-game by their recent wins and losses. Residents play better against players with a high rating.
/// </summary>
/// <param name="minRating">The lowest possible rating.</param>
/// <param name="maxRating">The highest possible rating.</param>
internal sealed class SkillRatings(int minRating, int maxRating)
{
    private readonly Dictionary<long, int> ratings = [];

    /// <summary>Returns the lowest rating among the human players. New players have a rating of 0.</summary>
    public int GetLowestRating(IEnumerable<Player> players) =>
        players.Where(player => player is not Resident).Select(player => ratings.GetValueOrDefault(player.Uid)).DefaultIfEmpty().Min();

    /// <summary>Updates the players' ratings after a round. Rounds without residents don't count.</summary>
    public void UpdateRatings(IReadOnlyCollection<Player> players, Func<Player, bool> hasWon)
    {
        if (!players.Any(player => player is Resident)) return;
        foreach (var player in players.Where(player => player is not Resident))
            ratings[player.Uid] = Math.Clamp(ratings.GetValueOrDefault(player.Uid) + (hasWon(player) ? 1 : -1), minRating, maxRating);
    }
}
