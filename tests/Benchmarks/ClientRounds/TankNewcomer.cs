/*
 * Drives a tank through up to eight rounds in a row. At each decision it compares its position
 * with that at the previous decision to find out whether it is stuck, then chooses one of the four
 * axis directions and perhaps fires. The direction and the last position are kept between
 * decisions and rounds.
 */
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
    private Vector2 direction;
    private Vector3 lastPosition;

    private static SubGameTankBattle Game => SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>()!;

    public override int RoundsInARow => 8;

    protected override bool HasRoundStarted => Game.GameData is { Phase: Phase.Running };

    protected override bool IsRoundOver => Game.GameData!.Phase != Phase.Running;

    protected override void TakeNextAction()
    {
        SecondsUntilAction = GetRandomNumber(0.2, 0.5);
        if (Game.SelfTank is not { IsAlive: true } tank) return;
        var position = tank.Transform.Position;
        var enemies = tank.World.FindAll<SubGameEnemyTank>().Select(enemy => enemy.Transform.Position - position).ToList();
        if (enemies.Count == 0) return;
        var nearestEnemy = enemies.MinBy(enemy => enemy.Length());
        // An enemy is in line if its offset on one axis is below 0.7. If there is none, the result
        // is the zero vector, which the checks below treat as "no enemy in line".
        var enemyInLine = enemies.Where(enemy => MathF.Min(MathF.Abs(enemy.X), MathF.Abs(enemy.Y)) < 0.7f)
            .OrderBy(enemy => enemy.Length())
            .FirstOrDefault();
        // Without a direction so far, the tank has not been told to move, so standing still
        // doesn't count as being stuck.
        var isStuck = direction != default && Vector3.Distance(position, lastPosition) < 0.1f;
        lastPosition = position;
        // Facing an enemy in line comes first. A stuck tank turns at random in one of three cases
        // and otherwise keeps its direction, so that it shoots at what blocks it. A tank that
        // moves freely follows the longer axis to the nearest enemy three times out of four.
        if (enemyInLine != default) direction = GetDirectionAlongAxis(enemyInLine, useLongerAxis: true);
        else if (isStuck && Random.Next(3) == 0)
            direction = new[] { Vector2.UnitX, -Vector2.UnitX, Vector2.UnitY, -Vector2.UnitY }[Random.Next(4)];
        else if (!isStuck) direction = GetDirectionAlongAxis(nearestEnemy, useLongerAxis: Random.Next(4) != 0);
        Game.uITankMain!.OnMoveInput(direction);
        if (enemyInLine != default || isStuck) Game.uITankMain.OnFireBtnClick();
    }

    public override void StartNextRound(TestPark park)
    {
        park.Run(9);
        Player.Do(() => GameService.Instance.TankBattleBackOrNext(true));
        park.Run(1);
    }

    /// <summary>
    /// The level is part of the first fact's name, so the summary shows a separate share of wins
    /// for each level. A loss counts as lost by the base if a participant still had lives.
    /// </summary>
    protected override RoundResult CreateResult()
    {
        var (data, own) = (Game.GameData!, Player.Uid);
        return new RoundResult(data.Result == Result.Rwin, Time,
            ($"level {data.LevelId} won", data.Result == Result.Rwin ? 1 : 0),
            ("enemies shot", data.Players[own].DestroyTanks.Count),
            ("enemies shot by the resident", data.Players.Values.First(other => other.Uid != own).DestroyTanks.Count),
            ("lives left", data.Players[own].Lives),
            ("lost by the base", data.Result == Result.Rlose && data.Players.Values.Any(participant => participant.Lives > 0) ? 1 : 0));
    }

    /// <summary>
    /// For the offset (5, -2), the longer axis gives (1, 0) and the shorter one (0, -1). If both
    /// are equally long, asking for the longer axis gives Y.
    /// </summary>
    private static Vector2 GetDirectionAlongAxis(Vector3 offsetToEnemy, bool useLongerAxis) =>
        MathF.Abs(offsetToEnemy.X) > MathF.Abs(offsetToEnemy.Y) == useLongerAxis
            ? new Vector2(MathF.Sign(offsetToEnemy.X), 0) : new Vector2(0, MathF.Sign(offsetToEnemy.Y));
}
