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

    protected override bool HasBegun =>
        Race.CurrentGameState == GameState.Running && TimeUtil.GetServerTimeStampToMilliseconds() >= Race.RealStartGameTimestamp;

    protected override bool IsOver => Race.WinTeamId != 0;

    protected override double Step => 1 / 60.0;

    protected override void Act()
    {
        if (Random.Next(240) == 0)
        {
            GameManager.Instance.selfPlayer!.moveVector = default;
            Pause = Between(0.5, 2);
            return;
        }
        sprinter.Steer();
    }

    protected override RoundResult Sum() =>
        new(
            Race.WinTeamId == Race.SelfTeamID, Time, ("falls", sprinter.Falls),
            ("how far", GameManager.Instance.selfPlayer!.Transform.Position.Z));
}
