using Phase = DefProto.TankBattle.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class TankTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Try()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Tank, anna);
        for (var i = 0; i < 60; i++)
        {
            park.Run(3);
            anna.Do(() =>
            {
                var game = SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>()!;
                var info = game.GameData!;
                Console.WriteLine($"{i * 3}: {info.Phase} {info.Result} left {info.LeftEnemyType.Count} tanks {string.Join(" ", game.TanksData!.Tanks.Count)} props {info.Props.Count} " +
                    string.Join(" ", info.Players.Values.Select(p => $"{p.Number}:{p.Lives} hit {p.DestroyTanks.Count} host {p.IsHost}")) + " self " + game.SelfTank?.Transform.Position +
                    string.Join(" ", World.Current.FindAll<SubGameTank>().Select(t => $"{t.tankData.PlayerType}({t.Transform.Position.X:0.0},{t.Transform.Position.Y:0.0})")));
            });
            if (anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>()!.GameData!.Phase) == Phase.Settle) break;
        }
    }
}
