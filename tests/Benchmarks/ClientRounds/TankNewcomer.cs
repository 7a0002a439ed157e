using System.Numerics;
using Client;
using Client.Tests;
using Engine;
using GameServer;
using Phase = DefProto.TankBattle.Types.Phase;
using Result = DefProto.TankBattle.Types.Result;

namespace Benchmarks;

/// <summary>A simulated new player in the tank battle, who drives toward the nearest enemy and shoots at enemies and obstacles.</summary>
internal sealed class TankNewcomer(ParkPlayer player, int seed) : ClientNewcomer(player, seed)
{
    private Vector2 way;
    private Vector3 last;

    private static SubGameTankBattle Game => SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>()!;

    public override int InARow => 8;

    protected override bool HasBegun => Game.GameData is { Phase: Phase.Running };

    protected override bool IsOver => Game.GameData!.Phase != Phase.Running;

    protected override void Act()
    {
        Pause = Between(0.2, 0.5);
        if (Game.SelfTank is not { IsAlive: true } tank) return;
        var at = tank.Transform.Position;
        var enemies = tank.World.FindAll<SubGameEnemyTank>().Select(enemy => enemy.Transform.Position - at).ToList();
        if (enemies.Count == 0) return;
        var near = enemies.MinBy(enemy => enemy.Length());
        var aim = enemies.Where(enemy => MathF.Min(MathF.Abs(enemy.X), MathF.Abs(enemy.Y)) < 0.7f)
            .OrderBy(enemy => enemy.Length())
            .FirstOrDefault();
        var isStuck = way != default && Vector3.Distance(at, last) < 0.1f;
        last = at;
        if (aim != default) way = Along(aim, longer: true);
        else if (isStuck && Random.Next(3) == 0)
            way = new[] { Vector2.UnitX, -Vector2.UnitX, Vector2.UnitY, -Vector2.UnitY }[Random.Next(4)];
        else if (!isStuck) way = Along(near, longer: Random.Next(4) != 0);
        Game.uITankMain!.OnMoveInput(way);
        if (aim != default || isStuck) Game.uITankMain.OnFireBtnClick();
    }

    public override void PlayOn(TestPark park)
    {
        park.Run(9);
        Player.Do(() => GameService.Instance.TankBattleBackOrNext(true));
        park.Run(1);
    }

    protected override RoundResult Sum()
    {
        var (data, own) = (Game.GameData!, Player.Uid);
        return new RoundResult(data.Result == Result.Rwin, Time,
            ($"level {data.LevelId} won", data.Result == Result.Rwin ? 1 : 0),
            ("enemies shot", data.Players[own].DestroyTanks.Count),
            ("enemies shot by the resident", data.Players.Values.First(other => other.Uid != own).DestroyTanks.Count),
            ("lives left", data.Players[own].Lives),
            ("lost by the base", data.Result == Result.Rlose && data.Players.Values.Any(one => one.Lives > 0) ? 1 : 0));
    }

    private static Vector2 Along(Vector3 to, bool longer) =>
        MathF.Abs(to.X) > MathF.Abs(to.Y) == longer ? new Vector2(MathF.Sign(to.X), 0) : new Vector2(0, MathF.Sign(to.Y));
}
