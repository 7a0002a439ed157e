/*
 * Plays a number of independent series of rounds, up to three at once, and prints the share of
 * wins, the spread of the durations and a summary of each named fact. Each series has a park and a
 * seed of its own and stores its list in its own array slot, so the parallel workers need no lock.
 * The statistics start after the parallel loop has ended.
 */
using Client;
using Client.Tests;

namespace Benchmarks;

/// <summary>Measures how often a new player wins a mini-game with residents, and how long the rounds take.</summary>
internal static class ClientRounds
{
    private const int ParallelGames = 3;
    private const double RoundTimeout = 900;

    public static void Measure(SubGameType game, int gameCount, bool withFriend = false)
    {
        var results = new List<RoundResult>[gameCount];
        Parallel.For(
            0, gameCount, new ParallelOptions { MaxDegreeOfParallelism = ParallelGames }, number =>
                results[number] = PlayRounds(game, number + 1, withFriend));
        var played = results.SelectMany(result => result).ToList();
        // The list is sorted so that its ends are the shortest and longest round and the middle
        // index is the median. With 4 rounds, index 4 / 2 = 2 picks the upper of the two middle
        // values.
        var times = played.Select(result => result.Seconds).Order().ToList();
        Console.WriteLine($"{game}: {played.Count} rounds, {100.0 * played.Count(result => result.IsWon) / played.Count:0} % won; "
            + $"{times[0]:0} to {times[^1]:0} s, half of them up to {times[times.Count / 2]:0} s");
        // Facts are grouped by name over all rounds, so one that only some rounds report is
        // averaged over just those; the count in parentheses shows how many.
        foreach (var fact in played.SelectMany(result => result.Facts).GroupBy(fact => fact.Name).OrderBy(fact => fact.Key))
        {
            var values = fact.Select(entry => entry.Value).Order().ToList();
            Console.WriteLine($"  {fact.Key} ({values.Count}): {values.Average():0.##} on average, {values[0]:0.##} to {values[^1]:0.##}");
        }
    }

    /// <summary>
    /// The seed feeds both the park and the player's decisions. The friend gets the seed plus 1000,
    /// so that the two don't make the same random choices.
    /// </summary>
    private static List<RoundResult> PlayRounds(SubGameType game, int seed, bool withFriend)
    {
        var park = new TestPark(seed: seed);
        var results = new List<RoundResult>();
        try
        {
            var player = park.Join("new");
            var friend = withFriend ? park.Join("friend") : null;
            park.Play(game, friend is null ? [player] : [player, friend]);
            ClientNewcomer newcomer = game switch
            {
                SubGameType.Tank => new TankNewcomer(player, seed),
                SubGameType.FishIO => new FishNewcomer(player, seed),
                SubGameType.Eliminate => new MatchThreeNewcomer(player, seed),
                SubGameType.BridgeRace => new BridgeRaceNewcomer(player, seed)
                {
                    Friend = friend is null ? null : new BridgeRaceNewcomer(friend, seed + 1000)
                },
                SubGameType.Parkour => new ParkourNewcomer(player, seed),
                _ => throw new ArgumentException($"Nobody has learnt {game} yet."),
            };
            for (var i = 0; i < newcomer.RoundsInARow; i++)
            {
                if (i > 0) newcomer.StartNextRound(park);
                results.Add(newcomer.PlayRound(park, RoundTimeout));
            }
        }
        catch (Exception error)
        {
            // An error ends only this series. Rounds that were added before it stay in the list
            // and count in the statistics.
            Console.WriteLine($"Round {seed}: {error.Message}");
        }
        finally
        {
            // Disposing has its own try block because an exception that left the finally block
            // would make the parallel loop fail, and the results of the other series would never
            // be printed.
            try
            {
                park.Dispose();
            }
            catch (Exception error)
            {
                Console.WriteLine($"Round {seed}: {error.Message}");
            }
        }
        return results;
    }
}
