using Client;
using Client.Tests;

namespace Benchmarks;

/// <summary>Measures how often a new player wins a mini-game with residents, and how long the rounds take.</summary>
internal static class ClientRounds
{
    private const int Players = 3;
    private const double LongestRound = 900;

    public static void Measure(SubGameType game, int count, bool areFriends = false)
    {
        var results = new List<RoundResult>[count];
        Parallel.For(
            0, count, new ParallelOptions { MaxDegreeOfParallelism = Players }, number =>
                results[number] = Play(game, number + 1, areFriends));
        var played = results.SelectMany(result => result).ToList();
        var times = played.Select(result => result.Seconds).Order().ToList();
        Console.WriteLine($"{game}: {played.Count} rounds, {100.0 * played.Count(result => result.IsWon) / played.Count:0} % won; "
            + $"{times[0]:0} to {times[^1]:0} s, half of them up to {times[times.Count / 2]:0} s");
        foreach (var fact in played.SelectMany(result => result.Facts).GroupBy(fact => fact.Name).OrderBy(fact => fact.Key))
        {
            var values = fact.Select(one => one.Value).Order().ToList();
            Console.WriteLine($"  {fact.Key} ({values.Count}): {values.Average():0.##} on average, {values[0]:0.##} to {values[^1]:0.##}");
        }
    }

    private static List<RoundResult> Play(SubGameType game, int seed, bool areFriends)
    {
        var park = new TestPark(seed: seed);
        var results = new List<RoundResult>();
        try
        {
            var player = park.Join("new");
            var friend = areFriends ? park.Join("friend") : null;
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
            for (var i = 0; i < newcomer.InARow; i++)
            {
                if (i > 0) newcomer.PlayOn(park);
                results.Add(newcomer.Play(park, LongestRound));
            }
        }
        catch (Exception error)
        {
            Console.WriteLine($"Round {seed}: {error.Message}");
        }
        finally
        {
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
