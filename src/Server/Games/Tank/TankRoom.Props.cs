using DefProto;
using Tables;
using Kind = DefProto.TankBattle.Types.MapItemType;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>What lies on the field to be picked up, and what it does.</summary>
public sealed partial class TankRoom
{
    private const int HighestLevel = 4;
    private const float TakeReach = 2.5f;

    private TankBattle.Types.Buff? frost;
    private long shield;

    internal bool Take(Player player, long id)
    {
        if (!IsRunning || FindTank(player) is not { } tank || !info.Props.TryGetValue(id, out var prop)) return false;
        if (MathF.Abs(prop.Position.X - tank.Position.X) > TakeReach || MathF.Abs(prop.Position.Y - tank.Position.Y) > TakeReach)
            return false;
        info.Props.Remove(id);
        Apply(Server.Tables.Get<TableTankBattleProps>()!.Find(prop.Type)!, info.Players[player.Uid], tank);
        PushState();
        return true;
    }

    private void DropProp()
    {
        var rows = Server.Tables.Get<TableTankBattleProps>()!.Rows;
        var drawn = Draw([.. rows.Select(row => new[] { row.ID, row.Weight })]);
        var row = rows.Find(row => row.ID == drawn)!;
        var prop = new TankBattle.Types.Props
        {
            Id = ++lastId,
            Type = row.ID,
            Position = FindFreePlace(),
            DisppearTime = Clock.Milliseconds + row.LiveDuration * 1000L,
        };
        info.Props.Add(prop.Id, prop);
        PushState();
        Later(row.LiveDuration, () =>
        {
            if (info.Props.Remove(prop.Id)) PushState();
        });
    }

    private Vector2 FindFreePlace()
    {
        var places = Enumerable.Range(0, TankMap.Size * TankMap.Size).Select(at => (X: at % TankMap.Size + 1, Y: at / TankMap.Size + 1))
            .Where(place => place.Y < TankMap.Size && CanStand(place.X * 2, place.Y * 2)).ToList();
        var (x, y) = places[Random.Next(places.Count)];
        return TankMap.At(x, y);
    }

    private void Apply(TableTankBattleProps row, TankBattle.Types.Player player, Tank tank)
    {
        if (row.LevelUp) Improve(player, tank);
        else if (row.DestroyEnemy)
            foreach (var enemy in tanks.Values.Where(other => other.PlayerType == Side.Penemy).ToList()) Destroy(enemy, tank.Id, player);
        else if (row.ProtectPlayer) Give(tank, Protected, row.EffectDuration);
        else if (row.ProtectBase) GuardBase(row.EffectDuration);
        else if (row.FreezeTime) Freeze(row.EffectDuration);
        else if (row.Vertigo) Give(tank, Dizzy, row.EffectDuration);
        else player.Lives++;
    }

    private void Improve(TankBattle.Types.Player player, Tank tank)
    {
        if (player.TankLevel == HighestLevel) return;
        player.TankLevel++;
        var row = FindKind(player);
        (tank.Level, tank.Hp, tank.BulletLimit, tank.MaxSpeed) = (row.Level, row.Hp, row.BulletCount, row.MoveSpeed);
        PushState(tank);
    }

    private void Freeze(double seconds)
    {
        info.Buff.Clear();
        var given = frost = new TankBattle.Types.Buff { Type = Frozen, StartTime = Clock.Milliseconds, Duration = (long)(seconds * 1000) };
        info.Buff.Add(given);
        Later(seconds, () =>
        {
            if (!ReferenceEquals(frost, given)) return;
            info.Buff.Clear();
            hostHeard = Clock.Now;
            PushState();
        });
    }

    /// <summary>The wall round the base is whole and of iron for a while.</summary>
    private void GuardBase(double seconds)
    {
        Build(Kind.IronWall);
        var built = ++shield;
        Later(seconds, () =>
        {
            if (shield == built) Build(Kind.Wall);
        });
    }

    private void Build(Kind kind) =>
        Push("room.tankbattle.map_push", new SCTankBattleMapPush { MapItems = { map.BuildGuards(kind).ToDictionary(tile => tile.Uid) } });
}
