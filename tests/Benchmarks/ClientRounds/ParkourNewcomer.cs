/*
 * Runs the parkour course by leaving the steering and the counting of falls to a sprinter, and
 * interrupts it with random pauses. It updates 60 times a second, and while no pause is set, each
 * update steers again.
 */
using Client;
using Client.Tests;
using Client.Tests.MiniGames;
using GameState = Client.ParkourDataManager.ParkourGameState;

namespace Benchmarks;

/// <summary>A simulated new player in the parkour race, who knows the course but sometimes stops for a moment.</summary>
internal sealed class ParkourNewcomer(ParkPlayer player, int seed) : ClientNewcomer(player, seed)
{
    private readonly Sprinter sprinter = new(player);

    private static ParkourDataManager Race => ParkourDataManager.Instance;

    /// <summary>
    /// The running state alone isn't enough: the server's clock must also have reached the start
    /// time.
    /// </summary>
    protected override bool HasRoundStarted =>
        Race.CurrentGameState == GameState.Running && TimeUtil.GetServerTimeStampToMilliseconds() >= Race.RealStartGameTimestamp;

    protected override bool IsRoundOver => Race.WinTeamId != 0;

    protected override double SecondsPerUpdate => 1 / 60.0;

    protected override void TakeNextAction()
    {
        // At 60 updates a second, a chance of 1 in 240 means a stop about every four seconds of
        // running.
        if (Random.Next(240) == 0)
        {
            GameManager.Instance.selfPlayer!.moveVector = default;
            SecondsUntilAction = GetRandomNumber(0.5, 2);
            return;
        }
        sprinter.SteerUnlessFinished();
    }

    protected override RoundResult CreateResult() =>
        new(
            Race.WinTeamId == Race.SelfTeamID, Time, ("falls", sprinter.Falls),
            ("how far", GameManager.Instance.selfPlayer!.Transform.Position.Z));
}
