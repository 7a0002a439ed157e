namespace Benchmarks.TableGames;

/// <summary>Simulates rounds of a table game with a new player, and prints how often they win.</summary>
internal static class NewcomerRounds
{
    public static void PlayRounds(string game, int roundCount)
    {
        if (game == "billiards")
        {
            BilliardsNewcomer.SimulateMatches(roundCount);
            return;
        }
        using Newcomer newcomer = game switch
        {
            "gobang" => new GobangNewcomer(),
            "seek" => new SeekNewcomer(),
            "bombcat" => new BombCatNewcomer(),
            _ => throw new ArgumentException($"There is no newcomer for {game}: billiards, gobang, seek and bombcat have one."),
        };
        newcomer.PlayRounds(roundCount);
        if (newcomer is SeekNewcomer) Console.WriteLine($"  level and found by the newcomer: {newcomer}");
    }
}
