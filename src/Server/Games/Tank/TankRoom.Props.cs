/*
 * Places props on the field, lets players pick them up and applies their effects. A prop stays in
 * info.Props until TryTakeProp or the timer from AddRandomProp removes it, whichever comes first.
 * Freezing and the iron wall end through delayed callbacks, which must first check that no newer
 * effect of the same kind has started.
 */
using DefProto;
using Tables;
using Kind = DefProto.TankBattle.Types.MapItemType;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>Handles the props that players can pick up in a tank battle, and their effects.</summary>
public sealed partial class TankRoom
{
    private const int MaxTankLevel = 4;
    /// <summary>
    /// Applied to each axis separately, so the reach is a square around the tank and not a circle.
    /// </summary>
    private const float PickUpDistance = 2.5f;

    /// <summary>
    /// The latest freeze. Its callback compares it by reference to find out whether it is still the
    /// current one.
    /// </summary>
    private TankBattle.Types.Buff? freezeBuff;
    private long ironWallCount;

    internal bool TryTakeProp(Player player, long propId)
    {
        if (!IsRunning || FindTank(player) is not { } tank || !info.Props.TryGetValue(propId, out var prop)) return false;
        if (MathF.Abs(prop.Position.X - tank.Position.X) > PickUpDistance || MathF.Abs(prop.Position.Y - tank.Position.Y) > PickUpDistance)
            return false;
        // Removed before the effect is applied, so nobody can take the prop a second time.
        info.Props.Remove(propId);
        ApplyPropEffect(Server.Tables.Get<TableTankBattleProps>()!.Find(prop.Type)!, info.Players[player.Uid], tank);
        PushState();
        return true;
    }

    private void AddRandomProp()
    {
        var rows = Server.Tables.Get<TableTankBattleProps>()!.Rows;
        var drawn = PickWeightedId([.. rows.Select(row => new[] { row.ID, row.Weight })]);
        var row = rows.Find(row => row.ID == drawn)!;
        // The lifetime is in seconds: 15 becomes 15000 milliseconds. The long factor keeps the
        // product from overflowing an int.
        var prop = new TankBattle.Types.Props
        {
            Id = ++lastId,
            Type = row.ID,
            Position = FindPlaceForProp(),
            DisppearTime = Clock.Milliseconds + row.LiveDuration * 1000L,
        };
        info.Props.Add(prop.Id, prop);
        PushState();
        RunLaterInLevel(row.LiveDuration, () =>
        {
            // Does nothing if a player has taken the prop in the meantime.
            if (info.Props.Remove(prop.Id)) PushState();
        });
    }

    private Vector2 FindPlaceForProp()
    {
        // Numbers the tiles row by row: 14 becomes column 2, row 2. IsFreeForTank counts in half
        // tiles, hence the doubling. The top row, where enemies start, is left out.
        var places = Enumerable.Range(0, TankMap.Size * TankMap.Size).Select(at => (X: at % TankMap.Size + 1, Y: at / TankMap.Size + 1))
            .Where(place => place.Y < TankMap.Size && IsFreeForTank(place.X * 2, place.Y * 2)).ToList();
        var (x, y) = places[Random.Next(places.Count)];
        return TankMap.CreateVector(x, y);
    }

    private void ApplyPropEffect(TableTankBattleProps propRow, TankBattle.Types.Player player, Tank tank)
    {
        // The first flag that is set decides, and a row without any gives an extra life. Enemies
        // are copied to a list, so that DestroyTank may change the tanks meanwhile.
        if (propRow.LevelUp) UpgradeTank(player, tank);
        else if (propRow.DestroyEnemy)
            foreach (var enemy in tanks.Values.Where(other => other.PlayerType == Side.Penemy).ToList())
                DestroyTank(enemy, tank.Id, player);
        else if (propRow.ProtectPlayer) GiveBuff(tank, Protected, propRow.EffectDuration);
        else if (propRow.ProtectBase) FortifyBase(propRow.EffectDuration);
        else if (propRow.FreezeTime) FreezeEnemies(propRow.EffectDuration);
        else if (propRow.Vertigo) GiveBuff(tank, Dizzy, propRow.EffectDuration);
        else player.Lives++;
    }

    private void UpgradeTank(TankBattle.Types.Player player, Tank tank)
    {
        // At the highest level the prop is used up without an effect.
        if (player.TankLevel == MaxTankLevel) return;
        player.TankLevel++;
        // Looked up after the level has been raised, so the tank gets the values of its new level,
        // including full health.
        var row = FindTankRow(player);
        (tank.Level, tank.Hp, tank.BulletLimit, tank.MaxSpeed) = (row.Level, row.Hp, row.BulletCount, row.MoveSpeed);
        PushState(tank);
    }

    private void FreezeEnemies(double seconds)
    {
        info.Buff.Clear();
        var newBuff = freezeBuff =
            new TankBattle.Types.Buff { Type = Frozen, StartTime = Clock.Milliseconds, Duration = (long)(seconds * 1000) };
        info.Buff.Add(newBuff);
        RunLaterInLevel(seconds, () =>
        {
            // A newer freeze has taken over. With freezes of 10 seconds at 0 and at 4, the first
            // callback returns here at 10, and the second ends the freeze at 14.
            if (!ReferenceEquals(freezeBuff, newBuff)) return;
            info.Buff.Clear();
            lastSimulatorReport = Clock.Now;
            PushState();
        });
    }

    /// <summary>Replaces the wall around the base with an iron one for a number of seconds.</summary>
    private void FortifyBase(double seconds)
    {
        RebuildBaseWall(Kind.IronWall);
        var built = ++ironWallCount;
        RunLaterInLevel(seconds, () =>
        {
            // Only the latest iron wall turns back. The rebuilding also restores pieces that were
            // shot away.
            if (ironWallCount == built) RebuildBaseWall(Kind.Wall);
        });
    }

    /// <summary>
    /// The map changes its tiles only while the returned sequence is read, which ToDictionary does
    /// here.
    /// </summary>
    private void RebuildBaseWall(Kind kind) =>
        Push("room.tankbattle.map_push",
            new SCTankBattleMapPush { MapItems = { map.RebuildBaseWall(kind).ToDictionary(tile => tile.Uid) } });
}
